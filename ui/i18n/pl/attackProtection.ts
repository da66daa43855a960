import type { attackProtection as english } from '../en/attackProtection.ts';

export const attackProtection: Record<keyof typeof english, string> = {
  'attackProtection.card.protectionTitle': 'Ochrona przed atakami',
  'attackProtection.card.stateActive': 'Aktywne',
  'attackProtection.card.stateAlert': 'Alarm',
  'attackProtection.card.stateDisabled': 'Wyłączone',
  'attackProtection.card.stateScheduled': 'Zaplanowane',
  'attackProtection.card.agoSeconds': '{{value}} s temu',
  'attackProtection.card.agoMinutes': '{{value}} min temu',
  'attackProtection.card.agoHours': '{{value}} godz. temu',
  'attackProtection.card.scheduledTasks': 'Zaplanowane zadania',
  'attackProtection.autoDodge.title': 'AutoDodge',
  'attackProtection.autoDodge.mode': 'Tryb',
  'attackProtection.summary.nextScan': 'Następne sprawdzenie',
  'attackProtection.detection.lastScan': 'Ostatnie sprawdzenie',
  'attackProtection.detection.attackedVillages': 'Atakowane osady',
  'attackProtection.detection.newAttacks': 'Nowe ataki (ostatnie sprawdzenie)',
  'attackProtection.detection.neverScanned': 'Jeszcze nie sprawdzano',
  'attackProtection.monitoringMode.cancelWindowRecheck': 'Sprawdzenie, czy atak odwołano',
  'attackProtection.monitoringMode.retry': 'Ponowne sprawdzenie',
};
