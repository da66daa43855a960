/*
 * Finds the fixed elements around the candidates table once and answers a function that writes a
 * model into them. Nothing is remembered here between draws, so each call has to bring the whole
 * picture: the model for notices, counts and messages, and the action status as a separate text
 * that is already translated.
 */
import { setClassName, setHidden, setText, showText } from '../../../parts/draw.ts';
import { byId, make } from '../../../parts/elements.ts';
import { createRows } from '../../../parts/rows.ts';
import type { CandidatesModel } from './model.ts';
import type { Notice } from './notices.ts';

/** Answers what draws the lines around the table. */
export function createResultLines(): (model: CandidatesModel, actionStatus: string) => void {
  const counts = byId('farmCandidatesCounts');
  const hidden = byId('farmCandidatesHidden');
  const lastUpdate = byId('farmCandidatesLastUpdate');
  const refreshing = byId('farmCandidatesRefreshing');
  const message = byId('farmCandidatesMessage');
  const tableCard = byId('farmCandidatesTableCard');
  const more = byId('farmCandidatesMore');
  const showMore = byId('farmCandidatesShowMore');
  const actionLine = byId('farmCandidatesActionStatus');
  const drawNotices = createRows<Notice>(byId('farmCandidatesNotices'), {
    createRow() {
      const element = make('p');
      return {
        element,
        draw({ tone, text }) {
          setClassName(element, `tl-candidates-notice is-${tone}-notice`);
          setText(element, text);
        },
      };
    },
  });

  return (model, actionStatus) => {
    drawNotices(model.notices);
    showText(counts, model.counts);
    showText(hidden, model.hidden);
    showText(lastUpdate, model.lastUpdate);
    showText(message, model.message);
    setHidden(refreshing, !model.refreshing);
    // The card goes by the rows alone, so it is hidden during a first load, after an empty result
    // and whenever the model lists nobody.
    setHidden(tableCard, model.rows.length === 0);
    setHidden(more, model.more === null);
    // A null means that there is nothing more to show: the wrapper is hidden and the label
    // emptied.
    setText(showMore, model.more ?? '');
    setText(actionLine, actionStatus);
  };
}
