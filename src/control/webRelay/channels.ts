import type { WebDanger, WebGrant } from '../../modules/controlPlane/answers/webGrants.ts';
import { fieldsOf, isRecord } from '../../utils/readers.ts';
import type { CommandObject, CommandOperations } from '../commandObjectTypes.ts';
import type { ControlCommandName } from '../controlCommands.ts';
import * as arms from './arming.ts';

/** What an argument must be; what is in it, the operation judges. */
type Shape = keyof typeof SHAPES;

export type Channel = { operation: Operation; args: readonly Shape[] };

export type WriteRule = {
  /** What a member needs for it, beside the grant of its danger. */
  grant: WebGrant | null;
  /** Its kind of danger, and when it is one; without `when`, always. */
  danger?: { kind: WebDanger; when?: arms.Check };
  /** What is left to whoever sits at this device. */
  refusedWhen?: arms.Check;
  /** A way to stop never waits for another write. */
  isUrgent?: true;
};

type Operation = keyof CommandOperations & keyof CommandObject;
type Rows<Row> = { readonly [Name in Operation]?: Row };

export const SHARED_STATE_CHANNEL = 'workspace:shared-state:get';

const SHAPES = {
  text: (raw: unknown) => typeof raw === 'string',
  number: (raw: unknown) => typeof raw === 'number',
  flag: (raw: unknown) => typeof raw === 'boolean',
  list: Array.isArray,
  record: isRecord,
  options: (raw: unknown) => raw === undefined || isRecord(raw),
};

/**
 * All that a browser can reach: an operation is not relayed until it is named here. Tokens, the proxy, files, updates,
 * the choice of world, membership and web access itself never are.
 */
const READS: Rows<readonly Shape[]> = {
  getBotStatus: [],
  getLogHistory: [],
  getActivitySnapshot: [],
  getActivityJournal: [],
  getVillageOverview: [],
  getFarmSettings: [],
  getNpcSettings: [],
  getBuildGoldSettings: [],
  getLongBreakSettings: [],
  getAppSettings: [],
  getMarketSettings: [],
  getMarketStatus: ['options'],
  getMilitaryEditorData: [],
  getHeroOverview: [],
  getAttackProtectionSettings: [],
  getBuildTemplateCatalog: [],
  getBuildTemplates: [],
  reorderBuildTemplateSteps: ['list', 'text', 'text'],
  previewBuildTemplateProposal: ['text', 'text'],
  getDirectBuildSlotActions: ['text'],
  getDirectBuildEmptySlotChooser: ['text', 'number'],
  previewDirectBuildProposal: ['record'],
};

const PATCH = ['record', 'options'] as const;
const GOLD_MARKS = { kind: 'gold', when: arms.marksForGold } as const;
const STOP_ALL: WriteRule = { grant: null, isUrgent: true };

const WRITES: Rows<WriteRule & Pick<Channel, 'args'>> = {
  startBot: { args: [], grant: null, danger: { kind: 'bot-lifecycle' } },
  stopBot: { args: [], grant: null, danger: { kind: 'bot-lifecycle' }, isUrgent: true },
  stopAllAutomation: { args: [], ...STOP_ALL },
  refreshVillageOverview: { args: [], grant: 'actions.refresh' },
  refreshCapital: { args: [], grant: 'actions.refresh' },

  setFarmSettings: { args: PATCH, grant: 'settings.farm' },
  resetFarmSettings: { args: [], grant: 'settings.farm' },
  setNpcSettings: { args: PATCH, grant: 'settings.npc', danger: { kind: 'gold', when: arms.liftsNpcCap } },
  resetNpcSettings: { args: [], grant: 'settings.npc', danger: { kind: 'gold', when: arms.dropsNpcCap } },
  setBuildGoldSettings: {
    args: ['record'],
    grant: 'settings.buildGold',
    danger: { kind: 'gold', when: arms.loosensBuildGold },
  },
  setLongBreakSettings: { args: PATCH, grant: 'settings.longBreak' },
  resetLongBreakSettings: { args: [], grant: 'settings.longBreak' },
  setLanguage: { args: ['text'], grant: 'settings.app' },
  setCombineVillageVisits: { args: ['flag'], grant: 'settings.app' },
  // No grant and no confirmation stands for the market's live play.
  setMarketSettings: { args: PATCH, grant: 'settings.market', refusedWhen: arms.marketLive },
  resetMarketSettings: { args: [], grant: 'settings.market' },
  updateVillageMilitarySettings: {
    args: ['text', 'record'],
    grant: 'settings.military',
    refusedWhen: ([, patch]) => Object.keys(fieldsOf(patch)).some((field) => field !== 'military'),
  },
  saveHeroSettings: { args: ['record'], grant: 'settings.hero', danger: { kind: 'hero-live', when: arms.heroErrand } },
  setHeroMode: { args: ['record'], grant: 'actions.hero', danger: { kind: 'hero-live', when: arms.heroMode } },
  // Who is told of attacks is set at this device; a reset would wipe that, so it is not here.
  setAttackProtectionSettings: {
    args: PATCH,
    grant: 'settings.attackProtection',
    danger: { kind: 'autododge-live', when: arms.dodgeSettings },
    refusedWhen: ([patch]) => 'telegramChatIds' in fieldsOf(patch),
  },

  createBuildTemplate: { args: ['record'], grant: 'settings.build', danger: GOLD_MARKS },
  saveBuildTemplate: { args: ['text', 'record'], grant: 'settings.build', danger: GOLD_MARKS },
  duplicateBuildTemplate: { args: ['text', 'record'], grant: 'settings.build' },
  deleteBuildTemplate: { args: ['text'], grant: 'settings.build' },
  restoreDefaultBuildTemplate: { args: ['text'], grant: 'settings.build' },
  setBotBuildQueueOrderMode: { args: ['record'], grant: 'settings.build' },
  approveBuildTemplateProposal: { args: ['record'], grant: 'actions.build' },
  approveDirectBuildProposal: { args: ['record'], grant: 'actions.build' },
  queueBuildTemplateProposal: { args: ['record'], grant: 'actions.build', danger: GOLD_MARKS },
  queueDirectBuildProposal: { args: ['record'], grant: 'actions.build', danger: GOLD_MARKS },
  setBotBuildTaskFinishWithGold: { args: ['record'], grant: 'actions.build', danger: GOLD_MARKS },
  deleteBotBuildTask: { args: ['record'], grant: 'actions.build' },
  forceDeleteBotBuildTask: { args: ['record'], grant: 'actions.build' },
  resumeBotBuildTask: { args: ['record'], grant: 'actions.build' },
  clearBotBuildQueue: { args: ['record'], grant: 'actions.build', danger: { kind: 'build-queue-clear' } },
};

const COMMANDS: { readonly [Name in ControlCommandName]?: WriteRule } = {
  'farm.toggle': { grant: 'actions.farm' },
  'farm.run-now': { grant: 'actions.farm' },
  'farm.strategy.roi': { grant: 'settings.farm' },
  'farm.strategy.bounty': { grant: 'settings.farm' },
  'farm.strategy.hybrid': { grant: 'settings.farm' },
  'sendAll.toggle': { grant: 'settings.farm' },
  'build.toggle': { grant: 'actions.build' },
  'build.snapshot.refresh': { grant: 'actions.refresh' },
  'villageOverview.refresh': { grant: 'actions.refresh' },
  'villages.capital.refresh': { grant: 'actions.refresh' },
  'military.toggle': { grant: 'actions.military' },
  'hero.toggle': { grant: 'actions.hero', danger: { kind: 'hero-live', when: arms.heroSwitch } },
  'autoDodge.toggle': { grant: 'actions.attackProtection', danger: { kind: 'autododge-live', when: arms.dodgeSwitch } },
  'npcExchange.run-now': { grant: 'actions.npc', danger: { kind: 'gold' } },
  'npcExchange.auto.toggle': { grant: 'actions.npc', danger: { kind: 'gold', when: arms.npcSwitch } },
  'market.run-now': { grant: 'actions.market' },
  'automation.stop-all': STOP_ALL,
};

export function findRead(channel: unknown): Channel | null {
  if (channel === SHARED_STATE_CHANNEL) return { operation: 'getWorkspaceSharedState', args: [] };
  if (!isRowOf(READS, channel)) return null;
  return { operation: channel, args: READS[channel] ?? [] };
}

export function findWrite(channel: unknown, args: unknown): (Channel & WriteRule) | null {
  if (channel === 'executeCommand') {
    const [name]: unknown[] = Array.isArray(args) ? args : [];
    const rule = isRowOf(COMMANDS, name) && COMMANDS[name];
    return rule ? { ...rule, operation: channel, args: ['text', 'options'] } : null;
  }
  const row = isRowOf(WRITES, channel) && WRITES[channel];
  return row ? { ...row, operation: channel } : null;
}

export function readArgs({ args: shapes }: Channel, raw: unknown = []): unknown[] | null {
  if (!Array.isArray(raw) || raw.length > shapes.length) return null;
  return shapes.every((shape, index) => SHAPES[shape](raw[index])) ? raw : null;
}

function isRowOf<Table extends object>(table: Table, name: unknown): name is keyof Table {
  return typeof name === 'string' && Object.hasOwn(table, name);
}
