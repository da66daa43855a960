/*
 * Supplies Turkish texts for the attack protection card: its state, the time since an event,
 * planned tasks, and the outcome of the latest scan.
 */
import type { attackProtection as english } from '../en/attackProtection.ts';

/**
 * Turkish nouns stay singular after a number, so one text per unit is enough: value 1 gives "1 dk
 * önce" and value 45 gives "45 dk önce". `neverScanned` covers the case with no previous scan,
 * where no elapsed time could be given.
 */
export const attackProtection: Record<keyof typeof english, string> = {
  'attackProtection.card.protectionTitle': 'Saldırı koruması',
  'attackProtection.card.stateActive': 'Etkin',
  'attackProtection.card.stateAlert': 'Alarm',
  'attackProtection.card.stateDisabled': 'Kapalı',
  'attackProtection.card.stateScheduled': 'Planlandı',
  'attackProtection.card.agoSeconds': '{{value}} sn önce',
  'attackProtection.card.agoMinutes': '{{value}} dk önce',
  'attackProtection.card.agoHours': '{{value}} sa önce',
  'attackProtection.card.scheduledTasks': 'Planlı görevler',
  'attackProtection.autoDodge.title': 'AutoDodge',
  'attackProtection.autoDodge.mode': 'Mod',
  'attackProtection.summary.nextScan': 'Sonraki tarama',
  'attackProtection.detection.lastScan': 'Son tarama',
  'attackProtection.detection.attackedVillages': 'Saldırıdaki köyler',
  'attackProtection.detection.newAttacks': 'Yeni saldırılar (son tarama)',
  'attackProtection.detection.neverScanned': 'Hiç taranmadı',
  'attackProtection.monitoringMode.cancelWindowRecheck': 'İptale karşı yeniden tarama',
  'attackProtection.monitoringMode.retry': 'Yeniden tarama',
};
