/*
 * Wraps the general settings commands for a section in which two fields may be governed by a
 * shared workspace. An update passes the guard and the check of dodge targets first; without
 * shared control it then goes on whole to the general commands. Under shared control the patch is
 * validated, its switches go to the workspace, and only once they are taken are the other fields
 * saved through the general commands. A reset keeps the switches in the same way, by writing them
 * back after the defaults.
 */
import type { LocalOperationalState } from '../../application/moduleSwitches.ts';
import {
  isSharedOperationalControlActive,
  type OperationalChange,
  type SharedOperationalState,
} from '../../application/sharedOperationalState.ts';
import type { Config } from '../../config/config.ts';
import type { AutoDodgeMode } from '../../config/protection.ts';
import type { VillageRecord } from '../../config/village.ts';
import { isOwnVillage } from '../../modules/autoDodge/dodgeTarget.ts';
import { asWholeNumber, fieldsOf, type JsonRecord } from '../../utils/readers.ts';
import { isSameTile } from '../../utils/worldMap.ts';
import type { SettingsAnswer, SettingsRefusal } from './settingsAnswer.ts';
import {
  createSettingsCommands,
  refusalOf,
  type SettingsCommands,
  type SettingsCommandsDeps,
  type SettingsSection,
  type SettingsStore,
} from './settingsCommands.ts';

/** The two settings that are module switches as well: in a shared workspace they belong to its module state. */
export type OperationalFields = { attackDetectionEnabled: boolean; autoDodgeMode: AutoDodgeMode };

export type AttackProtectionCommandsDeps = SettingsCommandsDeps & {
  readLocalOperationalState: () => LocalOperationalState;
  sharedOperationalState: SharedOperationalState;
  readVillages: () => readonly VillagePlace[];
};

type VillagePlace = Pick<VillageRecord, 'id' | 'x' | 'y'>;

type ProtectionConfig = Pick<Config, 'attackDetection' | 'autoDodge'>;

/**
 * Has to name the same fields as OperationalFields: a switch missing here would stay in the patch
 * and be saved on this device too.
 */
const ATTACK_PROTECTION_OPERATIONAL_FIELDS: readonly string[] = ['attackDetectionEnabled', 'autoDodgeMode'];

export function createAttackProtectionCommands<
  S extends OperationalFields,
  C extends ProtectionConfig,
  Details extends object,
>(
  section: SettingsSection<S, C, Details>,
  { guard, shared, readLocalOperationalState, sharedOperationalState, readVillages }: AttackProtectionCommandsDeps,
): SettingsCommands<S, Details> {
  const { settings } = section;
  // Asked anew at each command, since control may become shared or stop being so after the
  // commands were created.
  const isControlShared = () => isSharedOperationalControlActive(sharedOperationalState);
  // Only reset is replaced; the general commands call it like the store's own, so their other
  // steps around a reset stay in force.
  const commands = createSettingsCommands(
    { ...section, settings: { ...settings, reset: (config) => resetUnswitched(settings, config, isControlShared()) } },
    { guard, shared },
  );

  return {
    ...commands,
    async update(patch, options) {
      // Runs before anything is sent or saved, with or without shared control. The targets are
      // looked at only when the guard has no refusal.
      const refusal = guard.refuseChange() ?? refuseDodgeToOwnVillage(patch, section.config.autoDodge, readVillages());
      if (refusal) return refusal;
      if (!isControlShared()) return commands.update(patch, options);
      // The whole patch is judged before the workspace hears of it; otherwise a bad value in
      // another field would be refused after the switches had already changed.
      const verdict = settings.validatePatch(patch);
      if (!verdict.valid) return refusalOf(verdict);
      const given = fieldsOf(patch);
      const failure = await switchWorkspace(given, verdict.value);
      if (failure) return failure;

      const rest = withoutSwitches(given);
      // With nothing but switches in the patch there is nothing to save here.
      if (Object.keys(rest).length === 0) return { success: true, settings: settings.effective() };
      return commands.update(rest, options);
    },
  };

  /** Answers why the workspace did not take the switches, or null. */
  async function switchWorkspace(patch: JsonRecord, wanted: OperationalFields) {
    const state = await currentSharedOperationalState();
    if (!state) {
      const code = sharedOperationalState.getPublicState().lastError ?? 'shared-operational-state-unreachable';
      return { success: false, error: code, reason: code } as const;
    }
    const { attackDetectionEnabled, autoDodgeMode } = wanted;
    const change: OperationalChange = {};
    // The wanted values may cover fields that the patch never named, so the patch decides what was
    // asked for; without that test this device's values would overwrite the workspace's. A value
    // the workspace already holds is left out as well: live against live adds nothing to the
    // change.
    if ('attackDetectionEnabled' in patch && attackDetectionEnabled !== state.modules.attackDetection) {
      change.modules = { attackDetection: attackDetectionEnabled };
    }
    if ('autoDodgeMode' in patch && autoDodgeMode !== state.autoDodgeMode) change.autoDodgeMode = autoDodgeMode;
    if (Object.keys(change).length === 0) return null;

    const outcome = await sharedOperationalState.changeModules(change);
    if (outcome.ok) return null;
    const { code, current = null } = outcome;
    return { success: false, error: code, reason: code, current } as const;
  }

  async function currentSharedOperationalState(): Promise<LocalOperationalState | null> {
    // While the workspace's state is still pending, this device's own switches are what a change
    // is compared with.
    if (sharedOperationalState.isPending()) return readLocalOperationalState();
    const known = sharedOperationalState.getEffectiveState();
    if (known) return known;
    // One refresh is tried when no state is known; if there is still none, the caller turns the
    // null into a refusal.
    await sharedOperationalState.refresh();
    return sharedOperationalState.getEffectiveState();
  }
}

/** A target that was set before its place became an own village keeps nobody from changing the others. */
function refuseDodgeToOwnVillage(
  patch: unknown,
  { targetsByVillageId: known }: ProtectionConfig['autoDodge'],
  villages: readonly VillagePlace[],
): SettingsRefusal | null {
  for (const [id, target] of Object.entries(fieldsOf(fieldsOf(patch).targetsByVillageId))) {
    const [x = null, y = null] = [fieldsOf(target).x, fieldsOf(target).y].map(asWholeNumber);
    // Passes a target whose coordinates can't be read as whole numbers, one that is no own
    // village, and one equal to the target already configured for the same village. The first
    // target that fails all three ends the loop with a refusal.
    if (x === null || y === null || !isOwnVillage({ x, y }, villages) || isSameTile({ x, y }, known[id])) continue;
    const message = `Destination coordinates for village ${id} are those of an own village.`;
    return { success: false, error: 'dodge-target-is-own-village', message };
  }
  return null;
}

/** Defaults for everything but the switches that the workspace has set. */
function resetUnswitched<S, C extends ProtectionConfig>(
  settings: SettingsStore<S, C>,
  config: C,
  isControlShared: boolean,
): SettingsAnswer<{ settings: S }> {
  // Taken before the reset, which is handed this same config and may put the defaults into it.
  const switches = {
    attackDetectionEnabled: config.attackDetection.enabled,
    autoDodgeMode: config.autoDodge.mode,
  };
  const answer = settings.reset(config);
  return answer.success && isControlShared ? settings.update(switches, config) : answer;
}

function withoutSwitches(patch: JsonRecord): JsonRecord {
  const rest = Object.entries(patch).filter(([field]) => !ATTACK_PROTECTION_OPERATIONAL_FIELDS.includes(field));
  return Object.fromEntries(rest);
}
