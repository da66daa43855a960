/*
 * Fills the language selector and applies the language that the back end has stored. Loading and
 * choosing both end in `use`, which sets the language and brings the selector, the document and
 * the texts along. The preference is read at the start, after an imported settings file, and again
 * on a status draw if the last read was refused.
 */
import type { Language } from '../../../src/modules/appSettings/appSettings.ts';
import { applyTranslations } from '../../i18n/applyTranslations.ts';
import { DICTIONARIES } from '../../i18n/dictionaries.ts';
import { DEFAULT_LANGUAGE, getLanguage, isSupportedLanguage, LANGUAGES, setLanguage } from '../../i18n/translate.ts';
import { selectById } from '../../parts/elements.ts';
import { unlessRefused } from '../../parts/fields.ts';
import { letGo } from '../../parts/letGo.ts';
import type { Page } from '../page.ts';

/** The back end keeps the language; the page only follows it. */
export function startLanguageSelect({ status, commands, settingsImport }: Page): void {
  const select = selectById('languageSelect');
  // The set puts the default language first and drops its second mention in `LANGUAGES`.
  select.replaceChildren(...[...new Set([DEFAULT_LANGUAGE, ...LANGUAGES])].map(createOption));
  let wasRefused = false;
  select.addEventListener('change', () => letGo(handleLanguageChange(select.value)));
  settingsImport.follow(loadLanguagePreference);
  // A phone may show the page before its bot is there; with the first status it is.
  status.onDraw('language', (now) => {
    // `use` redraws the status, which leads back here. By then `wasRefused` is false, so the
    // reading doesn't go round in circles.
    if (now && wasRefused) letGo(loadLanguagePreference());
  });
  letGo(loadLanguagePreference());

  async function loadLanguagePreference(): Promise<void> {
    const answer = unlessRefused(await commands.getAppSettings());
    wasRefused = !answer;
    if (answer) use(answer.settings.language);
  }

  /** A refused choice snaps back. */
  async function handleLanguageChange(wanted: string): Promise<void> {
    const previous = getLanguage();
    // An unsupported code, a rejected call and an answer without success all end the same way:
    // `use` gets the previous language and resets the selector.
    const answer = isSupportedLanguage(wanted) ? await commands.setLanguage(wanted).catch(() => null) : null;
    use(answer?.success ? answer.settings.language : previous);
  }

  function use(code: string): void {
    const language = setLanguage(code);
    // Takes what `setLanguage` returns and not the code passed in, so that the selector and the
    // document agree with the language in use.
    select.value = language;
    document.documentElement.lang = language;
    applyTranslations();
    // Texts written by status drawers come from `translate` at draw time, so they change language
    // only when drawn again.
    status.redraw();
  }
}

/** Each language under its own name. */
function createOption(language: Language): HTMLOptionElement {
  const option = new Option(DICTIONARIES[language]['common.languageName'], language);
  option.lang = language;
  return option;
}
