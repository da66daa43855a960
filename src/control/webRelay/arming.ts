import type { LocalOperationalState } from '../../application/moduleSwitches.ts';
import { didBuildGoldSettingsLoosen } from '../../modules/economy/finishing/goldSettings.ts';
import { asBoolean, asInteger, asWholeNumber, fieldsOf, recordOf } from '../../utils/readers.ts';
import type { CommandObject } from '../commandObjectTypes.ts';

/** Whether a write would arm live play or gold, as things stand. What can't be told counts as arming. */
export type Check = (args: readonly unknown[], bot: RelayedBot) => boolean | Promise<boolean>;

export type RelayedBot = { commands: CommandObject; readSwitches(): LocalOperationalState };

const asGoldSettings = recordOf({
  enabled: asBoolean,
  dailyCapGold: asInteger,
  reserveGold: asInteger,
  secondEntryWaitMinutes: asInteger,
});

export const npcSwitch: Check = (_, { readSwitches }) => !readSwitches().modules.npc;

export const dropsNpcCap: Check = async (_, { commands }) =>
  (await commands.getNpcSettings()).settings.dailyMaxSpendGold !== null;

export const liftsNpcCap: Check = async ([patch], { commands }) => {
  const cap = (await commands.getNpcSettings()).settings.dailyMaxSpendGold;
  const { dailyMaxSpendGold: next = cap } = fieldsOf(patch);
  return cap !== null && (asWholeNumber(next) ?? Number.POSITIVE_INFINITY) > cap;
};

export const loosensBuildGold: Check = async ([values], { commands }) => {
  const next = asGoldSettings(values);
  if (!next) return fieldsOf(values).enabled !== false;
  return didBuildGoldSettingsLoosen((await commands.getBuildGoldSettings()).settings, next);
};

/** A task, a template and an approved plan all carry the mark under this one name. */
export const marksForGold: Check = (args) => JSON.stringify(args).includes('"finishWithGold":true');

export const dodgeSwitch: Check = (_, { readSwitches }) => {
  const { modules, autoDodgeMode } = readSwitches();
  return !modules.autoDodge && autoDodgeMode === 'live';
};

export const dodgeSettings: Check = ([patch], { readSwitches }) => {
  const { modules, autoDodgeMode: mode } = readSwitches();
  const { autoDodgeMode: nextMode = mode, attackDetectionEnabled } = fieldsOf(patch);
  const wakesDetection = attackDetectionEnabled === true && !modules.attackDetection;
  return nextMode === 'live' && (mode !== 'live' || wakesDetection);
};

export const heroMode: Check = ([request]) => fieldsOf(request).mode !== 'dry-run';

export const heroSwitch: Check = async (_, { commands, readSwitches }) =>
  !readSwitches().modules.hero && (await commands.getHeroOverview()).mode === 'live';

export const heroErrand: Check = async ([values], { commands }) => {
  const { oases, adventures } = fieldsOf(values);
  const enablesOne = [oases, adventures].some((errand) => fieldsOf(errand).enabled);
  return enablesOne && (await commands.getHeroOverview()).mode === 'live';
};

export const marketLive: Check = async ([patch], { commands }) => {
  const { settings } = await commands.getMarketSettings();
  const next: Record<string, unknown> = { ...settings, ...fieldsOf(patch) };
  const isSwitchedOn = Boolean(next.enabled) && !settings.enabled;
  return (['mode', 'offersMode'] as const).some(
    (field) => next[field] === 'live' && (settings[field] !== 'live' || isSwitchedOn),
  );
};
