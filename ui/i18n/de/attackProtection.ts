/*
 * Gives the German labels for the card about attack protection, its states, its scans and its
 * modes.
 */
import type { attackProtection as english } from '../en/attackProtection.ts';

/**
 * The keys must match the English ones exactly, or the type check fails. Names in double braces
 * are filled with values and must keep their spelling: 'vor {{value}} Min.' with 5 reads "vor 5
 * Min." The units are shortened, so one form serves for 1 as well as for many.
 */
export const attackProtection: Record<keyof typeof english, string> = {
  'attackProtection.card.protectionTitle': 'Angriffsschutz',
  'attackProtection.card.stateActive': 'Aktiv',
  'attackProtection.card.stateAlert': 'Alarm',
  'attackProtection.card.stateDisabled': 'Aus',
  'attackProtection.card.stateScheduled': 'Geplant',
  'attackProtection.card.agoSeconds': 'vor {{value}} Sek.',
  'attackProtection.card.agoMinutes': 'vor {{value}} Min.',
  'attackProtection.card.agoHours': 'vor {{value}} Std.',
  'attackProtection.card.scheduledTasks': 'Geplante Aufgaben',
  'attackProtection.autoDodge.title': 'AutoDodge',
  'attackProtection.autoDodge.mode': 'Modus',
  'attackProtection.summary.nextScan': 'Nächste Prüfung',
  'attackProtection.detection.lastScan': 'Letzte Prüfung',
  'attackProtection.detection.attackedVillages': 'Angegriffene Dörfer',
  'attackProtection.detection.newAttacks': 'Zuletzt neue Angriffe',
  'attackProtection.detection.neverScanned': 'Noch nie geprüft',
  'attackProtection.monitoringMode.cancelWindowRecheck': 'Erneute Prüfung auf Abbruch',
  'attackProtection.monitoringMode.retry': 'Prüfung wiederholen',
};
