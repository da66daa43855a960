/*
 * Provides Polish texts for settings forms: saving, discarding and resetting, plus the conflicts
 * and failures that arise when settings are shared between devices.
 */
import type { settings as english } from '../en/settings.ts';

/**
 * The full stop after `losses` is already in the text, so the inserted list should not end with
 * one. The three shared-settings failures all say that nothing was saved; that promise has to hold
 * wherever they are shown.
 */
export const settings: Record<keyof typeof english, string> = {
  'settings.save': 'Zapisz zmiany',
  'settings.reset': 'Przywróć domyślne',
  'settings.unsaved': 'niezapisane zmiany',
  'settings.drop': 'Odrzuć zmiany',
  'settings.resetAsk.title': 'Przywrócić ustawienia domyślne?',
  'settings.resetAsk.body': 'Każde ustawienie tego formularza otrzyma wartość domyślną.',
  'settings.resetAsk.losses': 'Utracisz: {{losses}}.',
  'sharedSettings.changedElsewhere': 'Ustawienia zmieniono na innym urządzeniu.',
  'sharedSettings.reload': 'Wczytaj ponownie',
  'sharedSettings.reapply': 'Zastosuj moją zmianę',
  'sharedSettings.unreachable': 'Nie udało się połączyć ze wspólnym kontem. Nic nie zapisano.',
  'sharedSettings.publishFailed': 'Nie udało się zapisać wspólnych ustawień. Nic nie zapisano.',
  'sharedSettings.worldUnavailable':
    'Te ustawienia należą do świata gry wspólnego konta, którego to urządzenie nie może jeszcze potwierdzić. Nic nie zapisano.',
};
