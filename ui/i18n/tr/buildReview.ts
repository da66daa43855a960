/*
 * Words the detailed review of a building plan in Turkish: the table of steps, the totals,
 * blockers, capacity warnings, and the result of refreshing village data. Capacity messages are
 * made of two layers, where a `requirement…` text explains the limit and an outer text says what
 * happened to the requested level. The refresh messages separate a busy bot, a failed refresh and
 * an incomplete one, since each calls for a different reaction.
 */
import type { buildReview as english } from '../en/buildReview.ts';

/**
 * The `requirement…` texts start in lower case and lack a full stop because they go inside another
 * sentence. With from 5, to 8 and requested 10, `capacity.truncated` ends in "5 → 8 (istenen 10:
 * …)", and the inner part, for level 9, states the capacity needed and the maximum available.
 * Values placed after a colon or arrow need no Turkish case ending, which would otherwise depend
 * on the inserted number. `snapshotPartsNotReadYet` quotes the label of `refreshSnapshot`, with
 * the ending outside the quotation marks; update both together.
 */
export const buildReview: Record<keyof typeof english, string> = {
  'buildProposal.columnOrigin': 'Kaynak',
  'buildProposal.columnBuilding': 'Bina',
  'buildProposal.columnSlot': 'Alan',
  'buildProposal.columnLevel': 'Hedef seviye',
  'buildProposal.columnCost': 'Maliyet',
  'buildProposal.columnReason': 'Neden',
  'buildProposal.originOriginal': 'Şablon adımı',
  'buildProposal.originRequest': 'Sizin isteğiniz',
  'buildProposal.originGenerated': 'Otomatik eklendi ({{kind}}, adım {{owner}} için)',
  'buildProposal.kind.prerequisite': 'gereksinim',
  'buildProposal.kind.storage': 'depo',
  'buildProposal.rowsEmpty': 'Henüz adım yok; Önizle’ye tıklayın.',
  'buildProposal.totalsTitle': 'Toplamlar',
  'buildProposal.totalsOriginal': 'Yalnızca asıl adımlar',
  'buildProposal.totalsGenerated': 'Yalnızca otomatik eklenenler',
  'buildProposal.totalsCombined': 'Toplam (kuyruğa girecek olan)',
  'buildProposal.blockersTitle': 'Engeller',
  'buildProposal.warningsHeading': 'Uyarılar',
  'buildProposal.unknownCode': 'bilinmeyen kod',
  'buildProposal.blocker.nothingReachable':
    'Bu plandaki hiçbir seviye en büyük depoya ya da ambara sığmıyor; kuyruğa girecek bir şey yok. Ayrıntılar uyarılarda.',
  'buildProposal.blocker.countExceedsFields':
    '“En yüksek {{count}}” adımı grubundan {{count}} tarla ister, ama bu köyde yalnızca {{fieldCount}} var.',
  'buildProposal.capacity.requirementWarehouse':
    'seviye {{level}} için {{required}} depo kapasitesi gerekir, ama depo en çok {{maximum}} alır',
  'buildProposal.capacity.requirementGranary':
    'seviye {{level}} için {{required}} ambar kapasitesi gerekir, ama ambar en çok {{maximum}} alır',
  'buildProposal.capacity.requirementStorage':
    'seviye {{level}} için {{required}} kapasite gerekir, ama en çok {{maximum}} olur',
  'buildProposal.capacity.groupNothingReachable':
    '{{group}} → {{requested}}: hiçbir seviyeye ulaşılamıyor — {{requirement}}',
  'buildProposal.capacity.groupTruncated': '{{group}}, hedef {{requested}} → düşürüldü: {{to}} ({{requirement}})',
  'buildProposal.capacity.nothingReachable':
    '{{name}}: hiçbir seviyeye ulaşılamıyor (istenen {{requested}}) — {{requirement}}',
  'buildProposal.capacity.truncated': '{{name}} {{from}} → {{to}} (istenen {{requested}}: {{requirement}})',
  'buildProposal.capacity.truncatedTarget': '{{name}}, hedef {{requested}} → düşürüldü: {{to}} ({{requirement}})',
  'buildProposal.refreshSnapshot': 'Köy verilerini yenile',
  'buildProposal.refreshSnapshotInProgress': 'Yenileniyor…',
  'buildProposal.refreshSnapshotFailedNoReason': 'Yenileme neden belirtilmeden başarısız oldu. Yeniden deneyin.',
  'buildProposal.refreshSnapshotBusy': 'Lütfen bekleyin: başka bir işlem sürüyor. Bitince yeniden deneyin.',
  'buildProposal.refreshSnapshotFailed': 'Yenileme başarısız: {{reason}}',
  'buildProposal.refreshSnapshotIncompleteNavigation': 'Veriler eksik: {{pages}} açılamadı. Yeniden deneyin.',
  'buildProposal.refreshSnapshotIncomplete': 'Veriler eksik ({{codes}}). Yeniden deneyin.',
  'buildProposal.snapshotPartsNotReadYet':
    'Henüz okunmadı: {{parts}}. Botun her şeyi okuması için “Köy verilerini yenile”ye basın.',
};
