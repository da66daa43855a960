import type { ReasonDetail } from '../../src/modules/hero/state/oasisDecision.ts';
import type { TextKey } from '../i18n/dictionaries.ts';
import { findText, translate } from '../i18n/translate.ts';

/**
 * For the codes without a text of their own; the first that fits holds. Which of a form's many checks failed is for the
 * technical log: the owner is told where it was.
 */
const KINDS: readonly [RegExp, TextKey][] = [
  [/^OASIS_DISCOVERY_COMPLETE|^OASIS_TILES_DONE/, 'hero.stop.complete'],
  [/^OASIS_BUDGET_SESSION/, 'hero.stop.budgetSession'],
  [/^OASIS_BUDGET_DAY/, 'hero.stop.budgetDay'],
  [/^OASIS_RESPONSE_MISSING/, 'hero.stop.responseMissing'],
  [/^OASIS_(GEOMETRY|MAPID)_MISMATCH/, 'hero.stop.geometryMismatch'],
  [/^HERO_HOME_UNKNOWN/, 'hero.stop.homeUnknown'],
  [/TIMING_INVALID/, 'hero.stop.timingInvalid'],
  [/^OASIS_HALTED/, 'hero.schedule.wait.halted'],
  [/^HERO_OASES_OFF/, 'hero.schedule.wait.oasesOff'],
  [/^HERO_ADVENTURES_OFF/, 'hero.adventures.wait.off'],
  [/SCAN_VILLAGE_UNRESOLVED/, 'hero.schedule.wait.scanVillageUnresolved'],
  [/^OASIS_(DISABLED|ABORTED)|^STOP_REQUESTED/, 'hero.kind.interrupted'],
  [/HERO_AWAY|NOT_IN_VILLAGE|HERO_NOT_AVAILABLE|ALREADY_STARTED/, 'hero.code.HERO_NOT_HOME'],
  [/^ADVENTURE_HEALTH_LOW/, 'hero.code.HERO_LOW_HEALTH'],
  [/^ADVENTURE_HEALTH_UNKNOWN/, 'hero.code.HERO_HEALTH_UNKNOWN'],
  [/AUTODODGE_WINDOW/, 'hero.code.HERO_AUTODODGE_WINDOW'],
  [/AUTODODGE_UNKNOWN/, 'hero.code.HERO_AUTODODGE_UNKNOWN'],
  [/EXPLORE_DISABLED/, 'hero.kind.exploreDisabled'],
  [/STATE_UNREADABLE/, 'hero.schedule.wait.stateUnreadable'],
  [/STATE_WRITE_FAILED/, 'hero.kind.notSaved'],
  [/PAGE_COVERED/, 'hero.kind.covered'],
  [/CLICK_FAILED|_DEADLINE|NOT_ON_TARGET|NOT_CLICKABLE/, 'hero.kind.press'],
  [/VILLAGE_(SWITCH_FAILED|MISMATCH|UNPROVEN|INVALID)/, 'hero.kind.village'],
  [/^ADVENTURE_LIST_|^HERO_(ADVENTURE|EXPLORE)_/, 'hero.kind.adventures'],
  [/^HERO_SEND_.*TARGET_/, 'hero.kind.target'],
  [/^HERO_SEND_/, 'hero.kind.sendForm'],
  [/^HERO_SIM_/, 'hero.kind.simulator'],
  [/RALLY_POINT/, 'hero.kind.rallyPoint'],
  [/^HERO_(TOP_BAR|PORTRAIT|PAGE|TABS|ATTRIBUTES)_/, 'hero.code.HERO_PAGE_UNPROVEN'],
  [/^OASIS_(HOVER_)?DIALOG_/, 'hero.kind.tileDialog'],
  [/^OASIS_(MAP|RECENTRE|RESPONSE|GEOMETRY|STALE|SOURCE)_/, 'hero.kind.map'],
];

/** Why the hero stays or goes, with its numbers where they are known; null when nobody wrote a text for the code. */
export function findHeroCodeText(code: string, details: readonly ReasonDetail[] = []): string | null {
  const detail = details.findLast((one) => one.code === code && one.value !== null && one.limit !== null);
  const values = { value: detail?.value ?? '', limit: detail?.limit ?? '' };
  const byGame = detail?.source === 'game' ? findText(`hero.detail.game.${code}`, values) : null;
  const own = byGame ?? (detail && findText(`hero.detail.${code}`, values)) ?? findText(`hero.code.${code}`);
  return own ?? findKindText(code);
}

/** The readers of the hero's pages write their codes in small letters. */
function findKindText(code: string): string | null {
  const name = code.toUpperCase().replaceAll('-', '_');
  const [, key] = KINDS.find(([pattern]) => pattern.test(name)) ?? [];
  return key ? translate(key) : null;
}
