/*
 * Finds out how the hero fared, from the attacker's unit rows, the health line of the report and
 * the health entered in the form. First it proves that the hero's column is there and that one
 * hero took part; without that, all four values carry the same reason. Then health and survival
 * are read apart and held against each other, and a contradiction withdraws the health afterwards
 * and the loss.
 */
import { shownText } from '../../../../game/texts.ts';
import { asInteger, within } from '../../../../utils/readers.ts';
import { hasClass } from '../../../../utils/text.ts';
import { HERO_UNIT_KEY } from '../../../rallyPoint/selectors.ts';
import { onlyOne } from '../../heroPage/parsers/heroText.ts';
import { readInputAmount } from '../shownText.ts';
import { notShown, type Shown, shown, shownOr, UNKNOWN_REASON, type UnitAmounts } from './resultReading.ts';
import type { SimulatorResultSide } from './simulatorResult.page.ts';
import type { UnitRows } from './unitRows.ts';

export type HeroOutcome = Record<'before' | 'after' | 'loss', Shown<number>> & { survived: Shown<boolean> };

type Health = Pick<HeroOutcome, 'before' | 'after'>;

/**
 * Zero-based, so this is the eleventh unit icon.
 */
const HERO_ICON_INDEX = 10;

/** In English only: another language yields no number rather than a guess. */
const HEALTH_LINE = /^Hero['\u2019]s health lowered from (\d{1,3}) to (\d{1,3})$/;

/**
 * Starts at 1, unlike the end of the health line, which may be 0 for a fallen hero.
 */
const asLivingHealth = within(1, 100, asInteger);

export function readHero(attack: SimulatorResultSide, rows: UnitRows, healthInput: string | null): HeroOutcome {
  const absence = whyAbsent(attack, rows);
  if (absence) return { before: absence, after: absence, loss: absence, survived: absence };

  const { before, after } = readHealth(attack, asLivingHealth(readInputAmount(healthInput)));
  const survived = readSurvival(rows, after.value);
  // The health before the fight does not depend on the outcome, so it stays. Other reasons for
  // unknown survival, such as an unreadable cell, leave the health values as they are.
  if (survived.reason === UNKNOWN_REASON.SURVIVAL_CONTRADICTED) {
    return { before, after: survived, loss: survived, survived };
  }
  if (after.reason) return { before, after, loss: after, survived };
  // From 80 to 55 the loss is 25. When the health afterwards is shown, readHealth has shown the
  // one before as well.
  return { before, after, loss: before.reason ? before : shown(before.value - after.value), survived };
}

/**
 * Null is the good case here: the hero took part and the reading may go on.
 */
function whyAbsent({ unitIcons }: SimulatorResultSide, rows: UnitRows): Shown<never> | null {
  if (!hasClass(unitIcons?.[HERO_ICON_INDEX], 'uhero')) return notShown(UNKNOWN_REASON.HERO_COLUMN_UNPROVEN);
  const heroes = heroCell(rows.initial);
  if (heroes.reason) return heroes;
  return heroes.value === 1 ? null : notShown(UNKNOWN_REASON.HERO_NOT_IN_ATTACK);
}

function readHealth(attack: SimulatorResultSide, entered: number | null): Health {
  const line = readHealthLine(attack);
  // Without a usable line the entered health can still stand for the start, but nothing tells the
  // end.
  if (line.reason) return { before: shownOr(entered, line.reason), after: line };
  const { start, end } = line.value;
  // An unreadable input does not weaken the line. If 80 was entered and the line starts at 75,
  // neither figure is shown.
  if (entered === null || entered === start) return { before: shown(start), after: shown(end) };
  const disagreement = notShown(UNKNOWN_REASON.HEALTH_SOURCES_DISAGREE);
  return { before: disagreement, after: disagreement };
}

function readHealthLine({ reportLines }: SimulatorResultSide): Shown<{ start: number; end: number }> {
  const line = onlyOne(reportLines.filter(({ icon }) => hasClass(icon, 'hero_health')));
  if (!line) return notShown(UNKNOWN_REASON.HEALTH_LINE_MISSING);
  const numbers = HEALTH_LINE.exec(shownText(line.text));
  if (!numbers) return notShown(UNKNOWN_REASON.HEALTH_LINE_UNRECOGNIZED);
  const start = Number(numbers[1]);
  const end = Number(numbers[2]);
  // The pattern lets numbers up to 999 through, so the range is checked here. As the end may not
  // exceed the start, limiting the start to 100 limits both; an equal pair such as 100 and 100 is
  // a loss of 0.
  return start > 100 || end > start ? notShown(UNKNOWN_REASON.HEALTH_LINE_IMPLAUSIBLE) : shown({ start, end });
}

/**
 * Both cells and the health must tell one story. An unknown health fits either outcome, 0 rules
 * out survival, and a positive value rules out death: 1 lost and 0 left with a health of 12 is a
 * contradiction.
 */
function readSurvival(rows: UnitRows, healthAfter: number | null): Shown<boolean> {
  const lost = heroCell(rows.lost);
  const left = heroCell(rows.result);
  if (lost.reason) return lost;
  if (left.reason) return left;
  if (lost.value === 0 && left.value === 1 && healthAfter !== 0) return shown(true);
  if (lost.value === 1 && left.value === 0 && !healthAfter) return shown(false);
  return notShown(UNKNOWN_REASON.SURVIVAL_CONTRADICTED);
}

function heroCell(row: Shown<UnitAmounts>): Shown<number> {
  // A missing key becomes a reason, while a cell of 0 stays a proper value.
  return row.reason ? row : shownOr(row.value[HERO_UNIT_KEY] ?? null, UNKNOWN_REASON.CELL_UNREADABLE);
}
