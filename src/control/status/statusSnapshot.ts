import type { AttackGroupsSnapshot } from '../../modules/attackDetection/attacks/attackGroups.ts';
import type { AutoDodgeUiSnapshot } from '../../modules/autoDodge/uiSnapshot.ts';
import type { MarketSnapshot } from '../../modules/market/marketStatusTypes.ts';
import type { VillageSettingsView } from '../../modules/villages/villageSettingsView.ts';
import type { BuildStatus } from '../build/buildStatusTypes.ts';
import type { NpcExchangeStatus } from '../npcExchangeReadOut.ts';
import type { AttackDetectionSection } from './attackStatus.ts';
import type { BotStatus } from './botStatus.ts';
import type { ExecutionStatus } from './executionStatus.ts';
import type { FarmStatus } from './farmStatus.ts';
import type { HeroSection } from './heroStatus.ts';
import type { InspectionStatus } from './inspectionStatus.ts';
import type { LiveStatus } from './liveStatus.ts';
import type { LongBreakStatus } from './longBreakStatus.ts';
import type { MilitaryStatus } from './militaryStatus.ts';
import type { PageCoverStatus } from './pageCoverStatus.ts';

/** Everything the back end shows of itself; the control page draws every screen from it. Times are epoch milliseconds. */
export type StatusSnapshot = {
  generatedAt: number;
  processStartedAt: number;
  inspection: InspectionStatus;
  pageCover: PageCoverStatus;
  bot: BotStatus;
  farm: FarmStatus;
  build: BuildStatus;
  military: MilitaryStatus;
  hero: HeroSection;
  /** Null when it can't be read. */
  market: MarketSnapshot | null;
  attackDetection: AttackDetectionSection;
  attackGroups: AttackGroupsSnapshot;
  autoDodge: AutoDodgeUiSnapshot;
  npcExchange: NpcExchangeStatus;
  /** Those that the game's sidebar lists. */
  villages: VillageSettingsView[];
  /** Null when it can't be read. */
  liveStatus: LiveStatus | null;
  execution: ExecutionStatus;
  /** Null while the bot doesn't play. */
  longBreak: LongBreakStatus | null;
};
