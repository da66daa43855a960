/*
 * Runs the military screen: it keeps one editor for each village, loads the data that the editors
 * need, and draws the cards from both. A status reaches the editors through render, while edits
 * and loaded data go straight to drawEditor, which does nothing while another screen is open. The
 * editors outlive each status, so a draft is not lost when the next one comes in.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { setHidden, setText, showText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import { createModuleSwitch } from '../../parts/moduleSwitch.ts';
import { createRows } from '../../parts/rows.ts';
import { markUnsaved } from '../../parts/saveBar.ts';
import { arrangeVillageCards, followChosenVillage } from '../../parts/villageCards.ts';
import type { StartScreen } from '../../shell/page.ts';
import { drawCountdown } from './buildingRow.ts';
import {
  acceptEditorData,
  areUnitNamesUnknown,
  describeDataProblem,
  type EditorData,
  isTrainingPaused,
} from './model/editorData.ts';
import { summarizeVillages } from './model/texts.ts';
import { createVillageEditor, type VillageEditor } from './model/villageEditor.ts';
import { createVillageCard, type ShownVillage } from './villageCard.ts';

export const startMilitary: StartScreen = (page) => {
  const { getMilitaryEditorData, updateVillageMilitarySettings } = page.commands;
  const summary = byId('militaryPageVillages');
  const empty = byId('militaryEditorEmpty');
  const readOnlyNote = byId('militaryEditorReadOnly');
  const dataNote = byId('militaryEditorDataNote');
  const tribeNote = byId('militaryEditorTribeNote');
  const drawSwitch = createModuleSwitch(page, {
    id: 'militaryPageToggle',
    name: 'nav.military',
    command: 'military.toggle',
  });
  const list = byId('militaryEditorVillages');
  const drawCards = createRows<ShownVillage>(list, {
    // A village that was gone for a moment has a new one.
    keyOf: ({ editor }) => editor,
    createRow: createVillageCard,
  });

  const followChosen = followChosenVillage(list, page.village);
  /** Also of villages that have vanished with unsaved changes. */
  const editors = new Map<string, VillageEditor>();
  // The editors of the villages in the latest status, in its order; unlike the map it has none
  // that vanished.
  let listed: VillageEditor[] = [];
  let data: EditorData | null = null;
  // Stands for the data when a card checks whether it has changed, so the data itself needn't be
  // compared.
  let dataVersion = 0;
  let dataRequest = 0;
  let nextVisitAt: number | null = null;

  return {
    render(status) {
      if (!status) return;
      drawSwitch(status.military.enabled);
      setText(summary, summarizeVillages(status.villages));
      setHidden(empty, status.villages.length > 0);
      // The editors have to follow the status before drawEditor reads them, or the cards would
      // show the one before.
      followVillages(status.villages);
      drawEditor();
      followVisits(status.military.nextWake?.at ?? null);
    },
    // Draws at once with what is there, since nothing was drawn while the screen was closed, and
    // again when the data arrives.
    enter() {
      drawEditor();
      letGo(loadMilitaryEditorData());
    },
    tick(nowMs) {
      if (page.navigation.current() !== 'military') return;
      // The elements are looked up on every tick, so rows that come and go need not be registered.
      for (const element of list.querySelectorAll<HTMLElement>('[data-visit-at]')) drawCountdown(element, nowMs);
    },
  };

  function followVillages(villages: StatusSnapshot['villages']): void {
    listed = villages.map((village) => {
      // The editor from earlier is used again, also for a village that comes back while its old
      // draft is still unsaved.
      const editor =
        editors.get(village.id) ??
        createVillageEditor(village, { updateVillageMilitarySettings, onChange: drawEditor, onSaved: reloadAfterSave });
      editors.set(village.id, editor);
      editor.follow(village);
      return editor;
    });
    // Vanished villages are dropped only when their draft is clean. Deleting from a Map while
    // walking through it is allowed.
    for (const [id, editor] of editors) if (!listed.includes(editor) && !editor.read().isDirty) editors.delete(id);
  }

  /** Every visit plans the next one, which the cards tell. */
  function followVisits(nextAt: number | null): void {
    const isPlannedAnew = nextAt !== nextVisitAt;
    // Remembered on other screens too; a load missed there is made up for by enter.
    nextVisitAt = nextAt;
    if (isPlannedAnew && page.navigation.current() === 'military') letGo(loadMilitaryEditorData());
  }

  function drawEditor(): void {
    // Thirty cards are a lot of page for a screen that nobody looks at.
    if (page.navigation.current() !== 'military') return;
    const status = page.status.current();
    // The live status goes before the loaded data, and null is left when neither knows the tribe.
    const tribeId = status?.liveStatus?.account.tribe.value?.id ?? data?.accountTribe ?? null;
    const isAtWork = status?.bot.state === 'running' && status.military.enabled;
    const context = { data, tribeId, isReadOnly: page.workspace.areSettingsReadOnly(), isAtWork };
    setHidden(readOnlyNote, !context.isReadOnly);
    setHidden(tribeNote, !areUnitNamesUnknown(context));
    showText(dataNote, describeDataProblem(data));
    markUnsaved(
      'military',
      listed.some((editor) => editor.read().isDirty),
    );
    // The editor travels beside the village's own fields, so it is still at hand after the cards
    // have been arranged.
    const villages = listed.map((editor) => ({ editor, ...editor.read().village }));
    const cards = arrangeVillageCards(villages, page.village.id(), ({ military }) => military.enabled);
    // A village with paused training opens by itself too, so that the pause is not hidden in a
    // folded card.
    drawCards(
      cards.map(({ village, opensByItself }) => ({
        editor: village.editor,
        context,
        dataVersion,
        opensByItself: opensByItself || isTrainingPaused(data, village),
      })),
    );
    followChosen();
  }

  // Neither call is awaited: the save is done by then, and each redraws the screen when it is
  // through.
  function reloadAfterSave(): void {
    letGo(page.status.refresh());
    letGo(loadMilitaryEditorData());
  }

  // Loads may overlap, as entering, a new visit and a save each start one.
  async function loadMilitaryEditorData(): Promise<void> {
    dataRequest += 1;
    const request = dataRequest;
    // A failed call goes on as null, so that acceptEditorData and the note on the page deal with
    // it.
    const answer = await getMilitaryEditorData().catch(() => null);
    // Only the newest request may write: if the first answers after the second, 1 is not 2 and its
    // answer is dropped.
    if (request !== dataRequest) return;
    data = acceptEditorData(answer);
    // Must go up before drawing, because a card with an unchanged signature skips its redraw.
    dataVersion += 1;
    drawEditor();
  }
};
