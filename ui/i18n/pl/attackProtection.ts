/*
 * Holds the Polish labels for the attack protection cards: state, AutoDodge mode, scan times,
 * attacked villages and how long ago something happened.
 */
import type { attackProtection as english } from '../en/attackProtection.ts';

/**
 * The "ago" templates convert nothing, so the caller must choose the unit and pass a number
 * already in it: 120 seconds shown as minutes needs agoMinutes with value 2, giving "2 min temu".
 * The abbreviations s, min and h keep one form for every number, which avoids Polish plural
 * endings.
 */
export const attackProtection: Record<keyof typeof english, string> = {
  'attackProtection.card.protectionTitle': 'Ochrona',
  'attackProtection.card.stateActive': 'Aktywne',
  'attackProtection.card.stateAlert': 'Alarm',
  'attackProtection.card.stateDisabled': 'Wyłączone',
  'attackProtection.card.stateScheduled': 'Zaplanowane',
  'attackProtection.card.agoSeconds': '{{value}} s temu',
  'attackProtection.card.agoMinutes': '{{value}} min temu',
  'attackProtection.card.agoHours': '{{value}} h temu',
  'attackProtection.card.scheduledTasks': 'Zaplanowane zadania',
  'attackProtection.autoDodge.title': 'AutoDodge',
  'attackProtection.autoDodge.mode': 'Tryb',
  'attackProtection.summary.nextScan': 'Następny skan',
  'attackProtection.detection.lastScan': 'Ostatni skan',
  'attackProtection.detection.attackedVillages': 'Atakowane osady',
  'attackProtection.detection.newAttacks': 'Nowe ataki (ostatni skan)',
  'attackProtection.detection.neverScanned': 'Jeszcze nie skanowano',
  'attackProtection.monitoringMode.cancelWindowRecheck': 'Sprawdzenie, czy atak odwołano',
  'attackProtection.monitoringMode.retry': 'Ponowny skan',
};
