/*
 * Turkish texts for reviewing a template's build plan before its tasks are queued. The state texts
 * follow the steps of preview, approval and queueing, with side paths for a blocked plan, an
 * error, and a plan that changed after its review and must be approved again. They keep stressing
 * that queueing merely stores tasks, and that building also needs BUILD to be on.
 */
import type { templateReview as english } from '../en/templateReview.ts';

/**
 * {{already}} stands directly after "eklendi", so queueResultAlready must keep its leading space:
 * count 3 gives "3 görev kuyruğa eklendi (zaten eklenmiş, kopya oluşturulmadı)." A caller with
 * nothing to add there still has to pass the value, because findText leaves unfilled braces in the
 * text. The approved state quotes the queueTemplate label, so rename both together.
 */
export const templateReview: Record<keyof typeof english, string> = {
  'buildProposal.title': 'Şablon planı incelemesi',
  'buildProposal.templateLabel': 'Şablon',
  'buildProposal.preview': 'Önizle',
  'buildProposal.approve': 'Onayla',
  'buildProposal.queueTemplate': 'Şablonu kuyruğa ekle',
  'buildProposal.gateNotice': 'Kuyruğa eklemek yalnızca görevleri kaydeder. Bot onları ancak BUILD açıkken inşa eder.',
  'buildProposal.state.idle': 'Henüz bir plan incelenmedi.',
  'buildProposal.state.previewing': 'Tam plan hesaplanıyor…',
  'buildProposal.state.ready': 'Plan incelemeye hazır. Devam etmek için onaylayın.',
  'buildProposal.state.blocked': 'Plan engellendi: onaylamadan önce engelleri giderin.',
  'buildProposal.state.changed':
    'Plan son incelemenizden sonra değişti. Aşağıda yeniden kontrol edip tekrar onaylayın.',
  'buildProposal.state.approving': 'Onay kaydediliyor…',
  'buildProposal.state.approved': 'Onaylandı. Görevleri kaydetmek için "Şablonu kuyruğa ekle"ye tıklayın.',
  'buildProposal.state.queuing': 'Onaylanan görevler kaydediliyor…',
  'buildProposal.state.queued':
    'Kuyruğa eklendi. Görevler kaydedildi: Kuyruk sayfasına bakın. Yürütme varsayılan olarak hâlâ kapalı.',
  'buildProposal.state.error': 'Hata: {{code}}',
  'buildProposal.noVillageSelected': 'Önce Köyler sayfasından bir köy seçin.',
  'buildProposal.noTemplateSelected': 'Önizlemek için bir şablon seçin.',
  'buildProposal.snapshotMissing':
    'Bu köyün bina verileri henüz yok. Okumak için "Köy verilerini yenile"ye tıklayın (salt okunur; BUILD kapalı kalır).',
  'buildProposal.queueResultSuccess': '{{count}} görev kuyruğa eklendi{{already}}.',
  'buildProposal.queueResultAlready': ' (zaten eklenmiş, kopya oluşturulmadı)',
  'buildProposal.queueResultFailed': 'Şablon kuyruğa eklenemedi: {{code}}',
};
