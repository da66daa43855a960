import type { LongBreakSettings } from '../../src/config/longBreak.ts';
import type { ControlCommandResult } from '../../src/control/commandDispatcher.ts';
import type { CommandObject } from '../../src/control/commandObjectTypes.ts';
import type { ControlCommandName } from '../../src/control/controlCommands.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { AttackProtectionSettings } from '../../src/modules/attackProtection/protectionFields.ts';
import type { FarmSettings } from '../../src/modules/farm/farmSettings.ts';
import type { AccountOverviewSnapshot } from '../../src/modules/villageStatistics/accountOverview.ts';
import type { CommandRunner } from '../parts/commandRunner.ts';
import type { Confirm } from '../parts/confirmDialog.ts';
import type { HeroSwitch } from '../parts/heroSwitch.ts';
import type { MarketSwitch } from '../parts/marketSwitch.ts';
import type { ActivityView } from './activityView.ts';
import type { Navigation } from './navigation.ts';
import type { SelectedVillage } from './selectedVillage.ts';
import type { SettingsImport } from './settingsImport.ts';
import type { SharedWorkspace } from './sharedWorkspace.ts';
import type { StatusFeed } from './statusFeed.ts';

/** What every screen works with. */
export type Page = {
  commands: CommandObject;
  status: StatusFeed;
  activity: ActivityView;
  navigation: Navigation;
  village: SelectedVillage;
  /** For every module switch and run-now button: one command at a time from this page. */
  runner: CommandRunner<ControlCommandName, CommandOptions, ControlCommandResult<StatusSnapshot>>;
  /** Runs a command and puts a refusal into the error line. */
  runCommand(name: ControlCommandName, options?: CommandOptions): Promise<void>;
  /** Why that command was refused, until it is run again. */
  refusalOf(name: ControlCommandName): string | null;
  /** Stays until the next command, start or stop; empty takes it away. A code of the back end goes into its title. */
  showError(text: string, code?: string): void;
  confirm: Confirm;
  workspace: SharedWorkspace;
  settingsImport: SettingsImport;
  heroSwitch: HeroSwitch;
  marketSwitch: MarketSwitch;
  /** What one screen has loaded and others show too. */
  loaded: LoadedRecords;
};

export type LoadedRecords = {
  farmSettings: FarmSettings | null;
  longBreakSettings: LongBreakSettings | null;
  accountOverview: AccountOverviewSnapshot | null;
  attackProtectionSettings: AttackProtectionSettings | null;
  /** Whether the practice world is played. */
  isPractice: boolean | null;
};

export type CommandOptions = { villageId?: string; confirmed?: boolean };

/** A screen, started once with the page. */
export type StartScreen = (page: Page) => Screen;

export type Screen = {
  /** With every status, shown or not; null before the first one and after that never. */
  render(status: StatusSnapshot | null): void;
  /** Each time the owner chooses the screen, also when it is the one shown. */
  enter?(): void;
  /** When another screen is chosen. */
  leave?(): void;
  /** Every second, from what the page holds already. */
  tick?(nowMs: number): void;
};
