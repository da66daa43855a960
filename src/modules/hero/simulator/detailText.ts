/*
 * Renders a run's summary as labelled parts joined by ' | '. The parts keep a fixed order and read
 * N.A. where nothing is known; only the error part is left out when there is none.
 */
import type { SimulatorEvidenceSummary } from './evidenceSummary.ts';
import type { SideUnits } from './simulationTypes.ts';

const NA = 'N.A.';

/** How far a refused run got, in one line; null stands for a run that answered nothing. */
export function simulatorDetailText(summary: SimulatorEvidenceSummary | null): string {
  // A null summary becomes an empty object, so the parts below fall back to N.A. without a check
  // of their own.
  const { stage, attacker, attackerToClear, attackerCleared, defender, navigation, lock, pageError } = summary ?? {};
  const toClear = attackerToClear ? Object.keys(attackerToClear).length : NA;
  // '-' means that no unit was cleared, N.A. that there is no record of it.
  const cleared = attackerCleared ? Object.keys(attackerCleared).join(',') || '-' : NA;
  const error = [pageError?.name, pageError?.code].filter(Boolean).join(' ');
  return [
    `stage=${stage ?? NA}`,
    `attacker arrival ${unitsText(attacker?.arrival)}`,
    `to clear ${toClear} cleared ${cleared}`,
    `attacker prepared ${unitsText(attacker?.prepared)}`,
    `defender expected ${unitsText(defender?.expected)} seen ${unitsText(defender?.prepared)}`,
    `village selected ${attacker?.villageId ?? (attacker?.villageSelected === false ? 'none' : NA)}`,
    `nav ${navigation ? navigationText(navigation) : NA}`,
    `lock left ${lock ? lockText(lock) : NA}`,
    ...(error ? [`error ${error}`] : []),
  ].join(' | ');
}

function unitsText(units: SideUnits | null | undefined): string {
  if (!units) return NA;
  // Zeros are dropped but unread counts stay: counts of 3, 0 and null for a, b and c give
  // `a=3,c=N.A.`. A side with nothing but zeros reads '0', which sets it apart from one that
  // wasn't read.
  const present = Object.entries(units).filter(([, count]) => count !== 0);
  return present.map(([key, count]) => `${key}=${count ?? NA}`).join(',') || '0';
}

function navigationText({ ok, code }: NonNullable<SimulatorEvidenceSummary['navigation']>): string {
  return ok ? 'ok' : `failed ${code ?? NA}`;
}

function lockText({ leftMs, needMs }: SimulatorEvidenceSummary['lock']): string {
  // 1500 left with 2000 needed reads `1500 ms need 2000 ms`; without a needed time the second half
  // is left out.
  return (leftMs === null ? NA : `${leftMs} ms`) + (needMs === null ? '' : ` need ${needMs} ms`);
}
