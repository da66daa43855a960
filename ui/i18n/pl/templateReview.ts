/*
 * Supplies Polish texts for reviewing a plan made from a building template and putting it in the
 * queue. The states describe a path from idle through preview to ready, then approval, and finally
 * queuing, with branches for a blocked plan, a changed plan and an error. Approving and queuing
 * are separate steps, and the wording stresses that queued tasks are built only while BUILD is on.
 */
import type { templateReview as english } from '../en/templateReview.ts';

/**
 * The leading space in `queueResultAlready` is deliberate: placed in `already` with count 3, it
 * gives "Zadania dodane do kolejki: 3 (dodano już wcześniej, bez duplikatów)." and without it the
 * bracket would touch the number. The `approved` text quotes the label of `queueTemplate`, so
 * change both together.
 */
export const templateReview: Record<keyof typeof english, string> = {
  'buildProposal.title': 'Przegląd planu z szablonu',
  'buildProposal.templateLabel': 'Szablon',
  'buildProposal.preview': 'Podgląd',
  'buildProposal.approve': 'Zatwierdź',
  'buildProposal.queueTemplate': 'Dodaj szablon do kolejki',
  'buildProposal.gateNotice': 'Dodanie do kolejki tylko zapisuje zadania. Bot buduje je jedynie przy włączonym BUILD.',
  'buildProposal.state.idle': 'Nie przejrzano jeszcze żadnego planu.',
  'buildProposal.state.previewing': 'Układanie pełnego planu…',
  'buildProposal.state.ready': 'Plan gotowy do przeglądu. Zatwierdź, aby kontynuować.',
  'buildProposal.state.blocked': 'Plan jest zablokowany: usuń przeszkody przed zatwierdzeniem.',
  'buildProposal.state.changed': 'Plan zmienił się od ostatniego przeglądu. Sprawdź go poniżej i zatwierdź ponownie.',
  'buildProposal.state.approving': 'Zapisywanie zatwierdzenia…',
  'buildProposal.state.approved': 'Zatwierdzono. Kliknij „Dodaj szablon do kolejki”, aby zapisać zadania.',
  'buildProposal.state.queuing': 'Zapisywanie zatwierdzonych zadań…',
  'buildProposal.state.queued':
    'W kolejce. Zadania zapisano: zobacz stronę „Kolejka”. Wykonywanie jest domyślnie nadal wyłączone.',
  'buildProposal.state.error': 'Błąd: {{code}}',
  'buildProposal.noVillageSelected': 'Najpierw wybierz osadę na stronie „Osady”.',
  'buildProposal.noTemplateSelected': 'Wybierz szablon do podglądu.',
  'buildProposal.snapshotMissing':
    'Brak jeszcze danych o budynkach tej osady. Kliknij „Odśwież dane osady”, aby je odczytać (tylko odczyt; BUILD pozostaje wyłączony).',
  'buildProposal.queueResultSuccess': 'Zadania dodane do kolejki: {{count}}{{already}}.',
  'buildProposal.queueResultAlready': ' (dodano już wcześniej, bez duplikatów)',
  'buildProposal.queueResultFailed': 'Nie udało się dodać szablonu do kolejki: {{code}}',
};
