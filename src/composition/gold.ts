import { createGoldSpendJournal } from '../modules/gold/goldSpendJournal.ts';
import { createGoldSpendLedger, GOLD_SPEND_MODULE } from '../modules/gold/goldSpendLedger.ts';
import { SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';

export type Gold = ReturnType<typeof composeGold>;

/** The books of all that spends gold: a ledger for each module, and one journal. */
export function composeGold() {
  const folder = SETTINGS_ROOT.resolveActiveRoot;
  return {
    buildLedger: createGoldSpendLedger(GOLD_SPEND_MODULE.BUILD, folder),
    npcLedger: createGoldSpendLedger(GOLD_SPEND_MODULE.NPC, folder),
    journal: createGoldSpendJournal(folder),
  };
}
