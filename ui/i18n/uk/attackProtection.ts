/*
 * Holds the labels of the attack protection card: its states, the age of the last check, and the
 * scan and recheck names.
 */
import type { attackProtection as english } from '../en/attackProtection.ts';

/**
 * The three ago texts only append a unit, so value must already be converted: a scan two hours old
 * needs agoHours with 2, giving "2 год тому", not 7200. The short units don't inflect, so 1, 2 and
 * 5 all read correctly.
 */
export const attackProtection: Record<keyof typeof english, string> = {
  'attackProtection.card.protectionTitle': 'Захист від атак',
  'attackProtection.card.stateActive': 'Активно',
  'attackProtection.card.stateAlert': 'Тривога',
  'attackProtection.card.stateDisabled': 'Вимкнено',
  'attackProtection.card.stateScheduled': 'Заплановано',
  'attackProtection.card.agoSeconds': '{{value}} с тому',
  'attackProtection.card.agoMinutes': '{{value}} хв тому',
  'attackProtection.card.agoHours': '{{value}} год тому',
  'attackProtection.card.scheduledTasks': 'Заплановані завдання',
  'attackProtection.autoDodge.title': 'AutoDodge',
  'attackProtection.autoDodge.mode': 'Режим',
  'attackProtection.summary.nextScan': 'Наступна перевірка',
  'attackProtection.detection.lastScan': 'Остання перевірка',
  'attackProtection.detection.attackedVillages': 'Села під атакою',
  'attackProtection.detection.newAttacks': 'Нові атаки (востаннє)',
  'attackProtection.detection.neverScanned': 'Ще не перевірялося',
  'attackProtection.monitoringMode.cancelWindowRecheck': 'Перевірка, чи атаку не скасовано',
  'attackProtection.monitoringMode.retry': 'Повторна перевірка',
};
