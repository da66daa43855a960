/*
 * Turkish texts for settings forms: saving, dropping or resetting changes, and what to say when
 * settings shared with other devices have changed or could not be stored.
 */
import type { settings as english } from '../en/settings.ts';

/**
 * unreachable, publishFailed and worldUnavailable all end by stating that nothing was saved, so
 * they suit only failures that left the stored settings untouched. {{losses}} follows a colon and
 * can therefore take a finished list as it is. unsaved is a singular fragment, which in Turkish
 * also fits after a number: "3 kaydedilmemiş değişiklik".
 */
export const settings: Record<keyof typeof english, string> = {
  'settings.save': 'Değişiklikleri kaydet',
  'settings.reset': 'Varsayılana dön',
  'settings.unsaved': 'kaydedilmemiş değişiklik',
  'settings.drop': 'Değişiklikleri bırak',
  'settings.resetAsk.title': 'Bu ayarlar varsayılana dönsün mü?',
  'settings.resetAsk.body': 'Bu formdaki her ayar varsayılan değerini alır.',
  'settings.resetAsk.losses': 'Şunlar kaybolur: {{losses}}.',
  'sharedSettings.changedElsewhere': 'Ayarlar başka bir cihazda değişti.',
  'sharedSettings.reload': 'Yeniden yükle',
  'sharedSettings.reapply': 'Değişikliğimi uygula',
  'sharedSettings.unreachable': 'Ortak hesaba ulaşılamadı. Hiçbir şey kaydedilmedi.',
  'sharedSettings.publishFailed': 'Ortak ayarlar kaydedilemedi. Hiçbir şey kaydedilmedi.',
  'sharedSettings.worldUnavailable':
    'Bu ayarlar ortak hesabın oyun dünyasına ait ve bu cihaz o dünyayı henüz doğrulayamıyor. Hiçbir şey kaydedilmedi.',
};
