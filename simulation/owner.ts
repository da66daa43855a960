/*
 * Acts as the owner through the bot's commands: it approves and queues the building work, saves
 * the settings, switches the modules on, and later clears tasks that have come to a standstill.
 * setEverythingUp needs a started bot and returns the plans, which hold the approved actions of
 * each village in order. The onlooker reads that same object during play, so removeHaltedTasks
 * changes it in place. A refused approval, setting or removal throws, and the run ends there
 * instead of going on with half of its terms.
 */
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { ConcreteBuildAction } from '../src/game/catalog/concreteBuildAction.ts';
import type { DirectBuildRequest } from '../src/modules/economy/direct/directBuildRequest.ts';
import { isUnresolvedAttempt } from '../src/modules/economy/tasks/buildAttempt.ts';
import type { BotBuildTaskStoreEnvelope } from '../src/modules/economy/tasks/taskEnvelope.ts';
import { type Bot, MINUTE } from '../test/rig/rig.ts';
import { type Account, BARRACKS_SLOT, type Holding } from './account.ts';
import type { Notes } from './record.ts';

/** The approved work of each village, in its order. */
export type Plans = Record<string, ConcreteBuildAction[]>;

/** Those that the owner changes. */
export type Intervals = Partial<typeof SPARING>;

/**
 * Both the bot's exchange setting and the onlooker's check use this number, so they agree on when
 * the crop store is full enough.
 */
export const CROP_FILL_PERCENT = 55;
export const LONGEST_LEAD_SECONDS = 60;

const OFFER = { giveResource: 'iron', giveAmount: 1_000, wantResource: 'clay', wantAmount: 900, positions: 1 };
/** How often the modules look, so that a week of play stays affordable. */
const SPARING = {
  farm: { intervalMinMinutes: 80, intervalMaxMinutes: 110 },
  protection: { baseScanIntervalMinSeconds: 25 * 60, baseScanIntervalMaxSeconds: 30 * 60 },
  hero: { discoveryIntervalMinutes: [480, 720] },
  market: { checkIntervalMinutes: [45, 60], offersCheckMinMinutes: 60, offersCheckMaxMinutes: 90 },
} as const;
/**
 * Counted from the press, not from the moment the owner looks: a press 20 minutes old is left
 * alone, one 30 minutes old is removed if it is still unresolved.
 */
const HALTED_AFTER_MS = 30 * MINUTE;
/**
 * The first three villages of the account keep the market's own terms; those from the fourth on
 * are told neither to give nor to receive.
 */
const TRADING_VILLAGES = 3;
const MARKED_TASKS = 8;

/** What an owner does on the control page of a running bot, until every module is on and live. */
export async function setEverythingUp(bot: Bot, account: Account, intervals: Intervals = SPARING): Promise<Plans> {
  const plans: Plans = {};
  for (const village of account.villages) plans[village.id] = await approvePlans(bot, village);
  await saveSettings(bot, account, intervals);
  // These commands toggle and nothing is asked beforehand, so all four modules have to be off when
  // this runs.
  for (const command of ['farm.toggle', 'hero.toggle', 'autoDodge.toggle', 'npcExchange.auto.toggle'] as const) {
    await bot.run(command);
  }
  await switchOnAgain(bot);
  // The confirmation has to be the name of the capital. A refusal here is no error, because the
  // call is repeated until it succeeds.
  const goLive = async () =>
    (await bot.commands.setHeroMode({ mode: 'live', confirmation: account.capital.plan.name })).success;
  // Possible once his page has shown where he lives.
  await bot.until(goLive, { what: 'the hero going live' });
  return plans;
}

/** Building and training are off whenever the program begins. */
export async function switchOnAgain(bot: Bot): Promise<void> {
  // A toggle would switch off a module that is on, so the status is asked first. That makes this
  // function harmless to repeat.
  if (!bot.status().build.enabled) await bot.run('build.toggle');
  if (!bot.status().military.enabled) await bot.run('military.toggle');
}

/** A press whose effect the game never shows halts its village until the owner removes the task. Answers those. */
export async function removeHaltedTasks(bot: Bot, account: Account, plans: Plans) {
  const removed: Notes['task removed by force'][] = [];
  for (const { id, builds } of account.villages) {
    const villageId = String(id);
    const queue = bot.files.read<BotBuildTaskStoreEnvelope>(`state/build/tasks/WORLD/${id}/queue.json`);
    for (const { id: taskId, action } of queue?.tasks ?? []) {
      // The last attempt decides; earlier ones of the same task do not matter here.
      const attempt = queue?.taskMeta[taskId]?.attempts?.at(-1);
      const pressedAt = Date.parse(attempt?.createdAt ?? '');
      if (!attempt || !isUnresolvedAttempt(attempt) || bot.now() - pressedAt < HALTED_AFTER_MS) continue;
      const answer = await bot.commands.forceDeleteBotBuildTask({ villageId, taskId });
      if (!answer.removed) throw refused('A removal', answer);
      removed.push({ village: id, pressedAt });
      // The action comes from the queue file and is another object than the one in the plans, so
      // they are compared by content. The onlooker would otherwise go on counting the removed task
      // as the next one.
      plans[id] = plans[id]?.filter((planned) => !isDeepStrictEqual(planned, action)) ?? [];
      // Without the fields the village would have nothing more to do.
      const fields = 'group' in action && builds.at(-1);
      // A task for a single slot is dropped for good. For a group, the last build request of the
      // village is approved once more, and its actions join the end of the plan.
      if (!fields) continue;
      // A fresh snapshot comes before the proposal, as in approvePlans, so that the fields are not
      // planned from an old picture of the village.
      await bot.until(bot.run('build.snapshot.refresh', { villageId }));
      plans[id].push(...(await approve(bot, villageId, fields)).actions);
    }
  }
  return removed;
}

async function saveSettings(bot: Bot, account: Account, intervals: Intervals): Promise<void> {
  const { capital, villages, farming, refuge, gold } = account;
  const { commands } = bot;
  const barracks = { type: 'barracks', enabled: true, buildingId: String(BARRACKS_SLOT), unitId: '1' };
  const military = { enabled: true, mode: 'live', trainingBuildings: [barracks] };
  // The answers are gathered and looked at once below: a refusal does not keep the later settings
  // from being sent, and the first one found is thrown.
  const answers: { success: boolean }[] = [
    await commands.setFarmSettings({ ...farming, ...intervals.farm }),
    await commands.setAttackProtectionSettings({
      ...intervals.protection,
      autoDodgeMode: 'live',
      sendBeforeAttackSecondsMin: LONGEST_LEAD_SECONDS - 15,
      sendBeforeAttackSecondsMax: LONGEST_LEAD_SECONDS,
      targetsByVillageId: Object.fromEntries(villages.filter(({ dodges }) => dodges).map(({ id }) => [id, refuge])),
    }),
    await commands.saveHeroSettings({
      radiusFields: 5,
      maxSendsPerDay: 12,
      decisionIntervalMinutes: account.heroDecidesEveryMinutes,
      ...intervals.hero,
      adventures: { enabled: true },
    }),
    await commands.setNpcSettings({
      dailyMaxSpendGold: gold.exchangingADay,
      cropFillPercentToExchange: CROP_FILL_PERCENT,
    }),
    await commands.setBuildGoldSettings({
      enabled: true,
      dailyCapGold: gold.finishingADay,
      reserveGold: gold.reserve,
      secondEntryWaitMinutes: 10,
    }),
    await commands.setMarketSettings({
      enabled: true,
      mode: 'live',
      offersMode: 'live',
      ...intervals.market,
      villages: {
        ...Object.fromEntries(villages.slice(TRADING_VILLAGES).map(({ id }) => [id, { give: false, receive: false }])),
        [capital.id]: { give: true, receive: true, offers: true, offerTemplates: [OFFER] },
      },
    }),
  ];
  // The same flag decides in which villages the onlooker follows the training queue.
  for (const { id } of villages.filter(({ trains }) => trains)) {
    answers.push(await commands.updateVillageMilitarySettings(String(id), { military }));
  }
  const refusal = answers.find(({ success }) => !success);
  if (refusal) throw refused('Settings', refusal);
}

async function approvePlans(bot: Bot, { id, builds, plan }: Holding): Promise<ConcreteBuildAction[]> {
  const villageId = String(id);
  await bot.until(bot.run('build.snapshot.refresh', { villageId }));
  const actions: ConcreteBuildAction[] = [];
  const taskIds: string[] = [];
  // One request after another, because the order of approval becomes the order of the plan, from
  // which the onlooker takes the next task.
  for (const request of builds) {
    const approved = await approve(bot, villageId, request);
    actions.push(...approved.actions);
    taskIds.push(...approved.taskIds);
  }
  // Outside the capital the slice is empty. In the capital, 12 tasks would have their first 8
  // marked to be finished with gold.
  for (const taskId of taskIds.slice(0, plan.capital ? MARKED_TASKS : 0)) {
    await bot.commands.setBotBuildTaskFinishWithGold({ villageId, taskId, finishWithGold: true });
  }
  return actions;
}

/**
 * Takes a request through preview, approval and queueing. Each step needs what the one before
 * returned: the digest of the preview for the approval, the approval record for the queue.
 */
async function approve(bot: Bot, villageId: string, request: DirectBuildRequest) {
  const preview = await bot.commands.previewDirectBuildProposal({ villageId, request });
  if (!preview.ok) throw refused('A preview', preview);
  const approval = await bot.commands.approveDirectBuildProposal({
    villageId,
    request,
    reviewedProposalDigest: preview.digest,
    approvedAt: new Date(bot.now()).toISOString(),
  });
  // The blockers are taken from the preview, so that the error also tells what stood in the way.
  if (!approval.ok) throw refused('An approval', { ...approval, blockers: preview.proposal.content.work.blockers });
  const { approvalRecord, plan } = approval;
  const queued = await bot.commands.queueDirectBuildProposal({
    villageId,
    approvalRecord,
    approvalEventId: randomUUID(),
  });
  if (!queued.ok) throw refused('A plan', queued);
  return { actions: plan.entries.map(({ action }) => action), taskIds: queued.taskIds };
}

/**
 * Returns the error for the caller to throw. With the throw in the caller, TypeScript knows that
 * the answer after it is a successful one.
 */
const refused = (what: string, answer: object) => new Error(`${what} met a refusal: ${JSON.stringify(answer)}`);
