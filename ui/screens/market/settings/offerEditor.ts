/*
 * Keeps the offer groups under edit, the back end's errors about them and the open copy in one
 * state object. A change puts a new object in its place and then calls onChange, and whoever draws
 * reads the result through state(). Groups and villages arrive through load; until then there is
 * no group, and edits to one do nothing. Errors are cleared as the edits they belong to make them
 * out of date.
 */
import { translate } from '../../../i18n/translate.ts';
import type { Confirm } from '../../../parts/confirmDialog.ts';
import type { MarketFieldError } from './fieldErrors.ts';
import { type Village, villageLabel } from './formModel.ts';
import {
  copyConflicts,
  copyGroupRows,
  NEW_OFFER_GROUP,
  NEW_OFFER_TEMPLATE,
  OFFER_LIMITS,
  type OfferField,
  type OfferGroupDraft,
  type OfferGroups,
} from './offerDrafts.ts';

/** The offer groups as the owner edits them; nothing of it is stored before Save. */
export type OfferEditor = ReturnType<typeof createOfferEditor>;

type EditorState = {
  villages: readonly Village[];
  groups: OfferGroups;
  /** What the back end said of groups and rows, until they are edited. */
  errors: readonly MarketFieldError[];
  /** The one group whose rows are about to be copied. */
  copy: { sourceId: string; targetIds: readonly string[] } | null;
};

export function createOfferEditor({ confirm, onChange }: { confirm: Confirm; onChange(): void }) {
  let state: EditorState = { villages: [], groups: {}, errors: [], copy: null };

  return {
    // Hands out the current object itself. It is replaced and not altered, so a kept reference is
    // a snapshot and must be fetched again after a change.
    state: () => state,
    load: (villages: readonly Village[], groups: OfferGroups) => change({ villages, groups, errors: [], copy: null }),
    showErrors: (errors: readonly MarketFieldError[]) => change({ errors }),

    // The existing groups are spread last, so adding a village that already has a group keeps its
    // rows.
    addGroup: (id: string) => change({ groups: { [id]: NEW_OFFER_GROUP, ...state.groups } }),
    switchGroup: (id: string, offers: boolean) => changeGroup(id, () => ({ offers })),
    removeGroup(id: string) {
      const { [id]: _removed, ...groups } = state.groups;
      const { copy } = state;
      // Removing the source closes the copy, while removing any other village just takes it off
      // the targets. The errors of all groups are cleared, not only this one's.
      change({ groups, errors: [], copy: copy && copy.sourceId !== id ? withTarget(copy, id, false) : null });
    },

    // With 20 rows the new one is cut off again, so the list stays at its limit.
    addRow(id: string) {
      changeGroup(id, ({ offerTemplates }) => ({
        offerTemplates: [...offerTemplates, NEW_OFFER_TEMPLATE].slice(0, OFFER_LIMITS.maxTemplates),
      }));
    },
    // Drops the back end's errors for this row; those of the group as a whole have a null rowIndex
    // and stay.
    editRow(id: string, index: number, field: OfferField, text: string) {
      changeGroup(
        id,
        ({ offerTemplates }) => ({
          offerTemplates: offerTemplates.map((row, at) => (at === index ? { ...row, [field]: text } : row)),
        }),
        state.errors.filter(({ villageId, rowIndex }) => villageId !== id || rowIndex !== index),
      );
    },
    removeRow(id: string, index: number) {
      // Removing a row moves the later ones up, so errors tied to an index could point at the
      // wrong row. Those of all villages are dropped, and errors without a row stay.
      const errors = state.errors.filter(({ rowIndex }) => rowIndex === null);
      changeGroup(id, ({ offerTemplates }) => ({ offerTemplates: offerTemplates.toSpliced(index, 1) }), errors);
    },

    // Starts with no targets and takes the place of a copy open for another group.
    openCopy: (sourceId: string) => change({ copy: { sourceId, targetIds: [] } }),
    closeCopy: () => change({ copy: null }),
    chooseTarget: (id: string, isChosen: boolean) =>
      change({ copy: state.copy && withTarget(state.copy, id, isChosen) }),
    async applyCopy() {
      if (!state.copy) return;
      // Source and targets are fixed before the question is asked. The groups are read again after
      // it, so changes made in the meantime are not lost.
      const { sourceId, targetIds } = state.copy;
      const conflicts = copyConflicts(state.groups, targetIds);
      // The question comes only when rows would be replaced. Declining changes nothing and leaves
      // the copy open.
      if (conflicts.length > 0 && !(await askToReplace(sourceId, conflicts))) return;
      // The targets get other rows, so what was said of their old ones no longer applies.
      const errors = state.errors.filter(({ villageId }) => !targetIds.some((id) => id === villageId));
      change({ groups: copyGroupRows(state.groups, sourceId, targetIds), errors, copy: null });
    },
  };

  function change(changes: Partial<EditorState>): void {
    // The state must be replaced before the call, because the listener reads it back through
    // state().
    state = { ...state, ...changes };
    onChange();
  }

  // The edit returns just the parts to replace. An id without a group is ignored, without a call
  // to onChange.
  function changeGroup(id: string, edit: (group: OfferGroupDraft) => Partial<OfferGroupDraft>, errors = state.errors) {
    const group = state.groups[id];
    if (group) change({ groups: { ...state.groups, [id]: { ...group, ...edit(group) } }, errors });
  }

  function askToReplace(sourceId: string, conflicts: readonly string[]): Promise<boolean> {
    const labels = (ids: readonly string[]) =>
      state.villages
        .filter(({ id }) => ids.includes(id))
        .map(villageLabel)
        .join(', ');
    return confirm({
      title: translate('market.offers.groups.copyConfirm.title'),
      body: translate('market.offers.groups.copyConfirm.body', {
        villages: labels(conflicts),
        source: labels([sourceId]),
      }),
      cancelLabel: translate('market.liveConfirm.cancel'),
      confirmLabel: translate('market.offers.groups.copyConfirm.confirm'),
    });
  }
}

function withTarget({ sourceId, targetIds }: NonNullable<EditorState['copy']>, id: string, isChosen: boolean) {
  // The id is taken out first, so choosing it twice still leaves one entry, now at the end.
  return { sourceId, targetIds: [...targetIds.filter((other) => other !== id), ...(isChosen ? [id] : [])] };
}
