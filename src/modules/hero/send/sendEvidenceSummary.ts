/*
 * Boils a finished send down to counts, flags, coordinates and a clock time. The outcome fields
 * and the post-confirm evidence pass through as they are, while both reads of the send form go
 * through one summarizer and the confirmation page through another. These two turn page text into
 * numbers with the helpers at the end. Null in a summary means that a value was absent or
 * unreadable, so it must stay distinct from zero and false.
 */
import { onlyAmountIn } from '../../../game/texts.ts';
import type { ConfirmPageRead } from '../../rallyPoint/confirmPage.page.ts';
import {
  CONFIRM_FIELDS,
  HERO_UNIT_KEY,
  readWaveField,
  SEND_FORM_ACTION,
  waveField,
} from '../../rallyPoint/selectors.ts';
import type { SendFormRead } from '../../rallyPoint/sendForm.page.ts';
import { onlyOne } from '../heroPage/parsers/heroText.ts';
import { cleaned, readInputAmount } from '../simulator/shownText.ts';
import type { HeroSendResult } from './sendResult.ts';

/**
 * Anchored at both ends, so 7:05 and 07:05:30 match whole, while a clock with words around it ends
 * up as null.
 */
const PLAIN_CLOCK = /^\d{1,2}:\d{2}(:\d{2})?$/;

export function summarizeSendEvidence({ evidence: { form, confirm, postConfirm }, ...result }: HeroSendResult) {
  return {
    ...result,
    arrivalClock: PLAIN_CLOCK.exec(cleaned(result.arrivalClock) ?? '')?.[0] ?? null,
    form: { arrival: form && summarizeForm(form.arrival), entered: form?.entered ? summarizeForm(form.entered) : null },
    confirm: confirm && summarizeConfirm(confirm),
    postConfirm,
  };
}

function summarizeForm({ dialogCount, root, values, eventTypeChecked, heroEnabled, activeVillageIds }: SendFormRead) {
  // The hero's entry is split off first, so that the total of the other troops cannot include him.
  const { [HERO_UNIT_KEY]: heroEntry, ...otherEntries } = values.troops;
  const checked = Object.keys(eventTypeChecked).filter((value) => eventTypeChecked[value]);
  return {
    dialogCount,
    formFound: root !== null,
    troopsTable: root?.troopsTable ?? null,
    confirmFormInside: root?.confirmForm ?? null,
    sendFormActions: root?.formActions.filter((action) => action === SEND_FORM_ACTION).length ?? null,
    unitInputs: root?.units.length ?? null,
    disabledUnitInputs: root?.units.filter(({ disabled }) => disabled).length ?? null,
    heroIcons: root?.heroIcons ?? null,
    heroAvailable: onlyAmountIn(onlyOne(root?.units.filter(({ hero }) => hero) ?? [])?.available),
    heroInputEnabled: heroEnabled,
    heroCount: readInputAmount(heroEntry),
    otherTroopsTotal: totalOf(Object.values(otherEntries)),
    checkedEventTypes: checked.flatMap((value) => integerIn(value) ?? []).sort((one, other) => one - other),
    x: integerIn(values.x),
    y: integerIn(values.y),
    villageNameEmpty: values.villageName === null ? null : values.villageName.trim() === '',
    activeVillages: activeVillageIds.length,
    xInputs: root?.xInputs ?? null,
    yInputs: root?.yInputs ?? null,
    okButtons: root?.okButtons ?? null,
  };
}

function summarizeConfirm({ content, ...counts }: ConfirmPageRead) {
  const hidden = content?.hidden ?? {};
  // Keeps troop fields alone: a wave field keyed t1 or t11 stays, one keyed villageId drops out
  // through the empty array. The wave number stays with each entry, because the distinct waves are
  // counted from it.
  const troops = Object.entries(hidden).flatMap(([name, value]) => {
    const field = readWaveField(name);
    return field && /^t\d+$/.test(field.key) ? { ...field, value } : [];
  });
  return {
    ...counts,
    contentRead: content !== null,
    shortInfo: content?.shortInfo ?? null,
    hiddenFields: content && Object.keys(hidden).length,
    duplicateHiddenFields: content?.duplicates.length ?? null,
    eventType: integerIn(hidden[CONFIRM_FIELDS.eventType]),
    x: integerIn(hidden[CONFIRM_FIELDS.x]),
    y: integerIn(hidden[CONFIRM_FIELDS.y]),
    troopFields: content && troops.length,
    waves: content && new Set(troops.map(({ wave }) => wave)).size,
    heroCount: integerIn(hidden[waveField(HERO_UNIT_KEY)]),
    otherTroopsTotal: totalOf(troops.filter(({ key }) => key !== HERO_UNIT_KEY).map(({ value }) => value)),
    redeployHero: typeof hidden.redeployHero === 'string' ? hidden.redeployHero !== '' : null,
    playerLinks: content?.playerLinks ?? null,
    ownerUnlinked: content && content.playerLinks === 0 && Boolean(content.playerStrong),
    confirmButtons: content?.confirmButtons ?? null,
  };
}

/**
 * Once cleaned, the text must be a whole number of one to nine digits: "-12" gives -12, while an
 * empty text or ten digits give null.
 */
function integerIn(text: string | null | undefined): number | null {
  const digits = cleaned(text) ?? '';
  return /^-?\d{1,9}$/.test(digits) ? Number(digits) : null;
}

/**
 * All or nothing: entries that read as 3 and 4 total 7, but a single one that reads as null makes
 * the total null instead of a partial sum.
 */
function totalOf(entries: readonly (string | null)[]): number | null {
  const counts = entries.map(readInputAmount).filter((count) => count !== null);
  // The length check also keeps an empty list away from reduce, which throws on one when it has no
  // start value.
  return counts.length > 0 && counts.length === entries.length ? counts.reduce((sum, count) => sum + count) : null;
}
