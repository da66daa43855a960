/*
 * Turns stored market settings into the text that inputs hold, and that text back into the patch a
 * save sends. The state made at loading stays as a baseline: the patch takes its numbers from the
 * edited state, but for villages it takes just the differences between the two. The dirty check
 * compares patches built the same way, so an edit that would send nothing new does not count as
 * one. The functions share no state and leave their arguments unchanged.
 */
import type { MarketSettings } from '../../../../src/modules/market/settings/marketFields.ts';
import type {
  MarketVillageSwitchRow,
  MarketVillageSwitchRows,
} from '../../../../src/modules/market/settings/villageSwitchRows.ts';
import { typedNumber } from '../../../parts/fields.ts';
import { formatCoordinates } from '../../../parts/format.ts';
import { isSame } from '../../../parts/isSame.ts';
import { EMPTY_OFFER_GROUP, type OfferGroups, offerGroupsFromSettings, offerTemplatePatch } from './offerDrafts.ts';

export type Village = Pick<MarketVillageSwitchRow, 'id' | 'name' | 'x' | 'y'>;
export type FormInput = (typeof FORM_INPUTS)[number];
export type VillageSwitch = (typeof VILLAGE_SWITCHES)[number];
export type VillageSwitches = Readonly<Record<string, Readonly<Record<VillageSwitch, boolean>>>>;

/** What the form holds, as typed. */
export type MarketFormState = {
  /**
   * A name that is missing here is read as blank text when the patch is built.
   */
  numbers: Readonly<Partial<Record<FormInput, string>>>;
  useStorageThreshold: boolean;
  /**
   * Keyed by village id; a village without an entry counts as giving and receiving.
   */
  villages: VillageSwitches;
  offerGroups: OfferGroups;
};

/**
 * Each name is both an input's name and a settings key: values are read and sent under it
 * unchanged.
 */
const NUMBER_FIELDS = [
  'starvationAlertHours',
  'starvationTargetHours',
  'donorReservePercent',
  'marginMinPercent',
  'marginMaxPercent',
  'needDelayMinMinutes',
  'needDelayMaxMinutes',
  'starvationMinDelaySeconds',
  'donorGapMinMinutes',
  'donorGapMaxMinutes',
] as const;
/**
 * The two ends of the one stored pair checkIntervalMinutes. The order matters, as the patch joins
 * them back by position.
 */
export const INTERVAL_INPUTS = ['checkIntervalMin', 'checkIntervalMax'] as const;
const OFFER_CHECK_FIELDS = ['offersCheckMinMinutes', 'offersCheckMaxMinutes'] as const;
export const OFFER_SETTINGS_FIELDS = ['storageThresholdPercent', ...OFFER_CHECK_FIELDS] as const;
/**
 * The settings form looks up an input element for each name, so a name added here needs its input
 * on the page too.
 */
export const FORM_INPUTS = [...NUMBER_FIELDS, ...INTERVAL_INPUTS, ...OFFER_SETTINGS_FIELDS] as const;

export const VILLAGE_SWITCHES = ['give', 'receive'] as const;
export const GIVES_AND_RECEIVES = { give: true, receive: true } as const;

/** Villages that aren't listed are left out, so the form neither shows nor changes what is stored for them. */
export function formStateFromSettings(settings: MarketSettings, rows: readonly Village[]): MarketFormState {
  const [checkIntervalMin, checkIntervalMax] = settings.checkIntervalMinutes;
  const values = { ...settings, checkIntervalMin, checkIntervalMax };
  const switchesOf = (id: string) => {
    // A stored village may also hold offers and their rows; those go to offerGroups, so just the
    // two switches are picked.
    const { give, receive } = settings.villages[id] ?? GIVES_AND_RECEIVES;
    return { give, receive };
  };
  return {
    numbers: Object.fromEntries(FORM_INPUTS.map((name) => [name, String(values[name])])),
    useStorageThreshold: settings.useStorageThreshold,
    villages: Object.fromEntries(rows.map(({ id }) => [id, switchesOf(id)])),
    offerGroups: offerGroupsFromSettings(settings, rows),
  };
}

/** Every number, and of the villages only what has changed; null deletes a village's entry. */
export function buildSettingsPatch(
  form: MarketFormState,
  loaded: MarketFormState,
  removedVillageIds: readonly string[] = [],
): Record<string, unknown> {
  const number = (name: FormInput) => typedNumber(form.numbers[name] ?? '');
  const { useStorageThreshold } = form;
  // While the threshold is off its percent is not sent, so blank or wrong text there cannot make
  // the form dirty or a save fail.
  const fields = [...NUMBER_FIELDS, ...(useStorageThreshold ? OFFER_SETTINGS_FIELDS : OFFER_CHECK_FIELDS)];
  // The ids come from three places: a group removed since loading is found only in the loaded
  // groups, a new one only in the form's. Merging them as keys drops duplicates.
  const changes = Object.keys({ ...form.villages, ...loaded.offerGroups, ...form.offerGroups })
    .map((id) => [id, villageChange(id, form, loaded)] as const)
    .filter(([, change]) => Object.keys(change).length > 0);
  // For an id in both lists the later entry wins, so a change would replace the null.
  const villages = [...removedVillageIds.map((id) => [id, null] as const), ...changes];
  return {
    ...Object.fromEntries(fields.map((name) => [name, number(name)])),
    checkIntervalMinutes: INTERVAL_INPUTS.map(number),
    useStorageThreshold,
    ...(villages.length > 0 && { villages: Object.fromEntries<object | null>(villages) }),
  };
}

/**
 * Comparing patches rather than text makes ' 030 ' equal to '30', and a switch turned there and
 * back leaves the form clean.
 */
export function isFormDirty(form: MarketFormState, loaded: MarketFormState): boolean {
  return !isSame(buildSettingsPatch(form, loaded), buildSettingsPatch(loaded, loaded));
}

/**
 * While no village is listed, the list is not known, and so none is gone. An unlisted one is gone only from a shared
 * account, which plays in one world: elsewhere it may be another world's, and the back end itself forgets a lost one.
 */
export function removedVillageIdsFrom(
  { rows, unlistedVillageIds }: MarketVillageSwitchRows,
  { isShared }: { isShared: boolean },
): string[] {
  if (rows.length === 0) return [];
  // A listed but unavailable village is gone whether the account is shared or not.
  const hidden = rows.filter(({ available }) => !available).map(({ id }) => id);
  return isShared ? [...hidden, ...unlistedVillageIds] : hidden;
}

export function villageName({ id, name }: Pick<Village, 'id' | 'name'>): string {
  // A name of spaces alone also falls back to the id, as in '#12'.
  return name?.trim() || `#${id}`;
}

export function villageLabel(village: Village): string {
  const { x, y } = village;
  // The test is for null, not for falsy, because 0 is a real coordinate.
  return x === null || y === null ? villageName(village) : `${villageName(village)} ${formatCoordinates({ x, y })}`;
}

function villageChange(id: string, form: MarketFormState, loaded: MarketFormState): object {
  const switchesIn = ({ villages }: MarketFormState) => villages[id] ?? GIVES_AND_RECEIVES;
  const groupIn = ({ offerGroups }: MarketFormState) => offerGroups[id] ?? EMPTY_OFFER_GROUP;
  const rowsIn = (state: MarketFormState) => groupIn(state).offerTemplates.map(offerTemplatePatch);
  const turned = VILLAGE_SWITCHES.filter((name) => switchesIn(form)[name] !== switchesIn(loaded)[name]);
  const isCreated = id in form.offerGroups && !(id in loaded.offerGroups);
  const { offers } = groupIn(form);
  return {
    ...Object.fromEntries(turned.map((name) => [name, switchesIn(form)[name]])),
    ...((isCreated || offers !== groupIn(loaded).offers) && { offers }),
    ...(!isSame(rowsIn(form), rowsIn(loaded)) && { offerTemplates: rowsIn(form) }),
  };
}
