/*
 * Provides the German texts for saving and resetting a settings form, and for settings that are
 * shared between devices and may have been changed elsewhere.
 */
import type { settings as english } from '../en/settings.ts';

/**
 * The unreachable, publishFailed and worldUnavailable texts each end by saying that nothing was
 * saved, so they suit only a save that left the settings untouched. {{losses}} is the one
 * placeholder here and stands before a full stop, so its value should bring none of its own.
 */
export const settings: Record<keyof typeof english, string> = {
  'settings.save': 'Speichern',
  'settings.reset': 'Auf Standard zurücksetzen',
  'settings.unsaved': 'nicht gespeichert',
  'settings.drop': 'Verwerfen',
  'settings.resetAsk.title': 'Diese Einstellungen auf Standard zurücksetzen?',
  'settings.resetAsk.body': 'Jede Einstellung dieses Formulars erhält ihren Standardwert.',
  'settings.resetAsk.losses': 'Verloren geht: {{losses}}.',
  'sharedSettings.changedElsewhere': 'Die Einstellungen wurden auf einem anderen Gerät geändert.',
  'sharedSettings.reload': 'Neu laden',
  'sharedSettings.reapply': 'Meine Änderung übernehmen',
  'sharedSettings.unreachable': 'Der gemeinsame Account war nicht erreichbar. Es wurde nichts gespeichert.',
  'sharedSettings.publishFailed':
    'Die gemeinsamen Einstellungen konnten nicht gespeichert werden. Es wurde nichts gespeichert.',
  'sharedSettings.worldUnavailable':
    'Diese Einstellungen gehören zur Spielwelt des gemeinsamen Accounts, die dieses Gerät noch nicht bestätigen kann. Es wurde nichts gespeichert.',
};
