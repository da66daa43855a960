/*
 * Reads and saves the settings for finishing constructions with gold, and asks for a wake where a
 * save allows more than before. Reading joins the settings with the account's availability, both
 * spending ledgers and the journal, so a damaged settings file still leaves the rest filled.
 * Saving asks the guard, remembers the previous settings, stores the new ones and only then
 * compares the two; if they have loosened, villages with an active marked task get a wake.
 */
import { createLogger } from '../../logging/logger.ts';
import {
  type BuildGoldAvailability,
  type GoldAccount,
  resolveBuildGoldAvailability,
} from '../../modules/economy/finishing/goldDecision.ts';
import {
  BUILD_GOLD_SETTINGS_DEFAULTS,
  BUILD_GOLD_SETTINGS_LIMITS,
  type BuildGoldSettingsStore,
  didBuildGoldSettingsLoosen,
  type FinishWithGoldSettings,
  type GoldFieldError,
  type GoldNumberField,
} from '../../modules/economy/finishing/goldSettings.ts';
import type { BotBuildTaskStore } from '../../modules/economy/store/storeTypes.ts';
import { hasActiveGoldMarkedTask } from '../../modules/economy/tasks/botBuildTaskBuckets.ts';
import type { BuildScope } from '../../modules/economy/tasks/taskEnvelope.ts';
import type { GoldJournalSummary, GoldSpendJournal } from '../../modules/gold/goldSpendJournal.ts';
import type { GoldSpendLedger, GoldSpendModule } from '../../modules/gold/goldSpendLedger.ts';
import { readOr } from '../../utils/readOr.ts';
import type { SettingsCommandGuard } from '../settings/settingsGuard.ts';

export type BuildGoldSettingsAnswer = {
  success: boolean;
  settings: FinishWithGoldSettings | null;
  defaults: FinishWithGoldSettings;
  limits: Record<GoldNumberField, { min: number; max: number }>;
  error: string | null;
  availability: BuildGoldAvailability;
  spentToday: number | null;
  goldJournal: (GoldJournalSummary & { counters: Record<GoldSpendModule, GoldCounter> }) | null;
};

type GoldCounter = { spentToday: number | null; dailyCap: number | null };

/**
 * A refusal by the store brings the list of field errors; one by the guard is passed on as it
 * came.
 */
export type SaveBuildGoldAnswer =
  | { success: true; error: null; errors: []; settings: FinishWithGoldSettings }
  | { success: false; error: string; message?: string; errors?: GoldFieldError[]; settings?: null };

export type BuildGoldCommandsDeps = {
  settings: BuildGoldSettingsStore;
  guard: Pick<SettingsCommandGuard, 'refuseChange'>;
  taskStore: Pick<BotBuildTaskStore, 'loadScopedQueue'>;
  books: { buildLedger: GoldSpendLedger; npcLedger: GoldSpendLedger; journal: GoldSpendJournal };
  getSelectedGameWorldUrl(): string | null;
  listSidebarVillageIds(): string[];
  readAccount(): Omit<GoldAccount, 'balance'>;
  getNpcDailyCap(): number | null;
  requestBuildWake(reason: 'settings-changed', scope: BuildScope): void;
};

const log = createLogger('BUILD GOLD SETTINGS', '🏗️');

/** These settings stay on the device: they are never published to a workspace. */
export function createBuildGoldCommands(deps: BuildGoldCommandsDeps) {
  const { settings: store, books } = deps;

  return {
    getBuildGoldSettingsCommand(): BuildGoldSettingsAnswer {
      const loaded = store.loadBuildGoldSettings();
      const spentToday = books.buildLedger.getSpentToday();
      // The build cap is null when the settings could not be loaded, so null must not be read as a
      // cap of zero.
      const counters = {
        build: { spentToday, dailyCap: loaded.settings?.dailyCapGold ?? null },
        npc: { spentToday: books.npcLedger.getSpentToday(), dailyCap: readOr(deps.getNpcDailyCap, null) },
      };
      // Kept as a function so that it runs inside readOr below, where null can stand for the whole
      // journal part.
      const summarize = () => books.journal.summarizeGoldSpendJournal({ serverHost: deps.getSelectedGameWorldUrl() });
      return {
        success: loaded.ok,
        settings: loaded.settings,
        defaults: BUILD_GOLD_SETTINGS_DEFAULTS,
        limits: BUILD_GOLD_SETTINGS_LIMITS,
        error: loaded.ok ? null : loaded.error,
        availability: resolveBuildGoldAvailability(deps.readAccount()),
        spentToday,
        goldJournal: readOr(() => ({ ...summarize(), counters }), null),
      };
    },

    saveBuildGoldSettingsCommand(values: unknown): SaveBuildGoldAnswer {
      // Comes before any reading or writing, so a refused change leaves the file as it was.
      const refusal = deps.guard.refuseChange();
      if (refusal) return refusal;
      // Must be read before the save, which replaces them; afterwards both sides of the comparison
      // would be the same. Null when the file could not be read.
      const previous = store.loadBuildGoldSettings().settings;
      const saved = store.saveBuildGoldSettings(values);
      if (!saved.ok) {
        log.warn(`Save refused: ${saved.error}`, '🏗️');
        return { success: false, error: saved.error, errors: saved.errors, settings: null };
      }
      const { enabled, dailyCapGold, reserveGold, secondEntryWaitMinutes: wait } = saved.settings;
      log.info(`Saved: enabled=${enabled} dailyCap=${dailyCapGold} reserve=${reserveGold} wait=${wait}min.`);
      // Stands after the save, so that a woken visit finds the new settings. Raising the cap from
      // 50 to 51 wakes, lowering it to 49 does not.
      if (didBuildGoldSettingsLoosen(previous, saved.settings)) wakeMarkedVillages();
      return { success: true, error: null, errors: [], settings: saved.settings };
    },
  };

  function wakeMarkedVillages(): void {
    const serverHost = readOr(deps.getSelectedGameWorldUrl, null);
    // The settings are saved by now, so a missing world only means that nobody is woken; the save
    // still answers success.
    if (!serverHost) return;
    for (const villageId of deps.listSidebarVillageIds()) {
      const scope = { serverHost, villageId };
      // Each queue is loaded on its own, with null as the fallback for that village alone.
      const envelope = readOr(() => deps.taskStore.loadScopedQueue(scope).envelope, null);
      if (hasActiveGoldMarkedTask(envelope)) deps.requestBuildWake('settings-changed', scope);
    }
  }
}
