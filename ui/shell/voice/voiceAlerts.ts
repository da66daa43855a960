/*
 * Speaks a warning when new attacks are reported or when an alert about a covered page comes up.
 * Two subscriptions feed two pure decisions, and a positive one leads to a phrase in the page's
 * current language. Only the attack warning depends on a setting; the page cover warning is spoken
 * regardless of it.
 */
import type { ActivityAlert } from '../../../src/core/activityFeed.ts';
import type { NewAttackEvent } from '../../../src/core/newAttackEvents.ts';
import type { Language } from '../../../src/modules/appSettings/appSettings.ts';
import { getLanguage } from '../../i18n/translate.ts';
import type { Page } from '../page.ts';
import { type Phrases, type Speech, speakPhrase } from './speech.ts';

/**
 * Just the two fields the decision reads, so that tests need not build whole activity snapshots.
 */
type Alerts = { readonly alerts: readonly Pick<ActivityAlert, 'key' | 'kind'>[] };

/**
 * Languages without an entry here, such as Polish or German, hear the English sentence from
 * speakPhrase.
 */
const VOICE_PHRASES: Phrases = {
  uk: 'Тривога! На поселення наближається ворожа атака.',
  en: 'Warning! An enemy attack is approaching your settlement.',
};

const PAGE_COVER_VOICE_PHRASES: Phrases = {
  uk: 'Увага! Гра показала вікно перевірки. Бот зупинено. Натисніть кнопку в браузері.',
  en: 'Attention! The game shows a verification window. The bot has stopped. Press the button in the browser.',
  pl: 'Uwaga! Gra pokazuje okno weryfikacji. Bot został zatrzymany. Naciśnij przycisk w przeglądarce.',
  de: 'Achtung! Das Spiel zeigt ein Prüffenster. Der Bot wurde gestoppt. Drücke den Knopf im Browser.',
  tr: 'Dikkat! Oyun bir doğrulama penceresi gösteriyor. Bot durduruldu. Tarayıcıdaki düğmeye basın.',
  es: '¡Atención! El juego muestra una ventana de verificación. El bot se ha detenido. Pulsa el botón en el navegador.',
};

/**
 * Each key is followed on its own, so the second one can speak while the first is already active.
 */
const PAGE_COVER_ALERT_KEYS = ['session:pageCovered', 'session:pageCoverFlapping'] as const;

/** Tells an owner who isn't looking what can't wait. */
export function startVoiceAlerts({ commands, activity, loaded }: Page): void {
  commands.onNewAttack(({ newAttackCount }) => {
    // Read at each event, so a changed setting counts from the next attack on without a new
    // subscription. Settings that aren't loaded yet give undefined, which keeps silent.
    const voiceAttackAlertEnabled = loaded.attackProtectionSettings?.voiceAttackAlertEnabled;
    if (shouldSpeakForNewAttackEvent({ voiceAttackAlertEnabled, newAttackCount })) {
      speakAttackAlert(getLanguage(), platformSpeech());
    }
  });
  activity.onChange((snapshot, previous) => {
    if (shouldSpeakForPageCoverAlert(previous, snapshot)) speakPageCoverAlert(getLanguage(), platformSpeech());
  });
}

export function shouldSpeakForNewAttackEvent({
  voiceAttackAlertEnabled,
  newAttackCount,
}: Pick<NewAttackEvent, 'newAttackCount'> & { voiceAttackAlertEnabled: boolean | undefined }): boolean {
  // The comparison with true also turns undefined into a plain false.
  return voiceAttackAlertEnabled === true && newAttackCount > 0;
}

/** When the alert comes up; not again while it stays, whatever becomes of its details. */
export function shouldSpeakForPageCoverAlert(previous: Alerts | null, next: Alerts): boolean {
  // A key must be active now and not before. From [pageCovered] to [pageCoverFlapping,
  // pageCovered] the second key is new, so it speaks; if the same two come again, neither is.
  return PAGE_COVER_ALERT_KEYS.some((key) => isCovered(next, key) && !isCovered(previous, key));
}

export function speakAttackAlert(language: Language, speech: Speech): boolean {
  return speakPhrase(VOICE_PHRASES, language, speech);
}

export function speakPageCoverAlert(language: Language, speech: Speech): boolean {
  return speakPhrase(PAGE_COVER_VOICE_PHRASES, language, speech);
}

function isCovered(snapshot: Alerts | null, wanted: string): boolean {
  // A stopped cover keeps its key but counts as not covered. Going from covered to stopped is
  // therefore silent, and from stopped to covered speaks again. Null, before any snapshot, counts
  // as not covered too.
  return snapshot?.alerts.some(({ key, kind }) => key === wanted && kind !== 'pageCoveredStopped') ?? false;
}

function platformSpeech(): Speech {
  return {
    speechSynthesis: window.speechSynthesis,
    // The constructor is only touched when a phrase is due, inside the try of speakPhrase, so a
    // platform without it leads to false and not to an error at start.
    createUtterance: (text) => new SpeechSynthesisUtterance(text),
  };
}
