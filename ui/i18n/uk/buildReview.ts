/*
 * Supplies the texts of a build plan preview: the table of steps with their origin, cost totals,
 * blockers, storage limits and the refresh of village data. Several entries are fragments meant to
 * sit inside others, so wording has to be judged on the joined sentence. The keys start with
 * buildProposal, not with the name of the exported object.
 */
import type { buildReview as english } from '../en/buildReview.ts';

/**
 * The kind words and the capacity requirement phrases are lowercase because they land
 * mid-sentence, in the kind and requirement slots. With level 12, required 90000 and maximum
 * 80000, the warehouse phrase reads "рівень 12 потребує складу на 90000, а він вміщує щонайбільше
 * 80000"; truncated then puts it in brackets after the requested level. In countExceedsFields the
 * count appears twice, and the number follows a colon, so the noun needs no agreement with 1, 2 or
 * 5. The hint about unread parts quotes the refreshSnapshot label, so rename both together.
 */
export const buildReview: Record<keyof typeof english, string> = {
  'buildProposal.columnOrigin': 'Походження',
  'buildProposal.columnBuilding': 'Будівля',
  'buildProposal.columnSlot': 'Ділянка',
  'buildProposal.columnLevel': 'До рівня',
  'buildProposal.columnCost': 'Вартість',
  'buildProposal.columnReason': 'Причина',
  'buildProposal.originOriginal': 'Крок шаблону',
  'buildProposal.originRequest': 'Ваш запит',
  'buildProposal.originGenerated': 'Додано автоматично ({{kind}}, для кроку {{owner}})',
  'buildProposal.kind.prerequisite': 'вимога',
  'buildProposal.kind.storage': 'сховище',
  'buildProposal.rowsEmpty': 'Кроків ще немає — натисніть «Переглянути».',
  'buildProposal.totalsTitle': 'Разом',
  'buildProposal.totalsOriginal': 'Лише власні кроки',
  'buildProposal.totalsGenerated': 'Лише додане автоматично',
  'buildProposal.totalsCombined': 'Разом (те, що стане в чергу)',
  'buildProposal.blockersTitle': 'Перешкоди',
  'buildProposal.warningsHeading': 'Попередження',
  'buildProposal.unknownCode': 'невідомий код',
  'buildProposal.blocker.nothingReachable':
    'Жоден рівень цього плану не вміщується в максимальний склад чи амбар, тож додавати нічого. Подробиці — у попередженнях.',
  'buildProposal.blocker.countExceedsFields':
    'Крок «Найвищі: {{count}}» потребує полів своєї групи: {{count}}, а в цьому селі їх лише {{fieldCount}}.',
  'buildProposal.capacity.requirementWarehouse':
    'рівень {{level}} потребує складу на {{required}}, а він вміщує щонайбільше {{maximum}}',
  'buildProposal.capacity.requirementGranary':
    'рівень {{level}} потребує амбару на {{required}}, а він вміщує щонайбільше {{maximum}}',
  'buildProposal.capacity.requirementStorage':
    'рівень {{level}} потребує місткості {{required}}, а максимум — {{maximum}}',
  'buildProposal.capacity.groupNothingReachable':
    '{{group}} до {{requested}}: жодного рівня не досягти — {{requirement}}',
  'buildProposal.capacity.groupTruncated': '{{group}} до {{requested}} → скорочено до {{to}} ({{requirement}})',
  'buildProposal.capacity.nothingReachable':
    '{{name}}: жодного рівня не досягти (запитано {{requested}}) — {{requirement}}',
  'buildProposal.capacity.truncated': '{{name}} {{from}} → {{to}} (запитано {{requested}}: {{requirement}})',
  'buildProposal.capacity.truncatedTarget': '{{name}} до {{requested}} → скорочено до {{to}} ({{requirement}})',
  'buildProposal.refreshSnapshot': 'Оновити дані села',
  'buildProposal.refreshSnapshotInProgress': 'Оновлення…',
  'buildProposal.refreshSnapshotFailedNoReason': 'Оновити дані села не вдалося, причину не вказано. Спробуйте ще раз.',
  'buildProposal.refreshSnapshotBusy': 'Зачекайте: виконується інша дія. Спробуйте, коли вона завершиться.',
  'buildProposal.refreshSnapshotFailed': 'Оновити дані села не вдалося: {{reason}}',
  'buildProposal.refreshSnapshotIncompleteNavigation': 'Дані неповні: не вдалося відкрити {{pages}}. Спробуйте ще раз.',
  'buildProposal.refreshSnapshotIncomplete': 'Дані неповні ({{codes}}). Спробуйте ще раз.',
  'buildProposal.snapshotPartsNotReadYet':
    'Ще не прочитано: {{parts}}. Натисніть «Оновити дані села», щоб бот прочитав усе.',
};
