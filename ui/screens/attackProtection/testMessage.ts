/*
 * Sends a test notification by Telegram and shows its outcome beside the button for five seconds.
 * A click marks the request as in flight and asks the caller to redraw; the caller answers by
 * calling the returned function, which decides whether the button can be pressed.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { setDisabled, setText, setTitle, setTone } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import type { Page } from '../../shell/page.ts';

const RESULT_SHOWN_MS = 5_000;

const TELEGRAM_TEST_FAILURE_KEYS: Readonly<Record<string, TextKey>> = {
  'telegram-disabled': 'attackProtection.telegram.testFailureDisabled',
  'telegram-token-missing': 'attackProtection.telegram.testFailureTokenMissing',
  'telegram-recipients-missing': 'attackProtection.telegram.testFailureRecipientsMissing',
  all_failed: 'attackProtection.telegram.testFailureSendFailed',
  partial_failure: 'attackProtection.telegram.testFailurePartial',
};

type FormState = { isDirty: boolean; isPending: boolean };

/** The test uses what is saved, so it waits while anything isn't. Answers what draws its button. */
export function startTestMessage({ commands }: Page, onChange: () => void): (form: FormState) => void {
  const button = buttonById('attackProtectionTelegramTest');
  const result = byId('attackProtectionTelegramTestResult');
  let isInFlight = false;
  let timer = 0;

  button.addEventListener('click', () => letGo(send()));

  async function send(): Promise<void> {
    isInFlight = true;
    onChange();
    try {
      const { success, reason } = await commands.sendTestTelegramNotification();
      // An absent reason, or one without an entry, gets the general failure text.
      const failure = TELEGRAM_TEST_FAILURE_KEYS[reason ?? ''] ?? 'attackProtection.notifications.testFailed';
      setText(result, translate(success ? 'attackProtection.notifications.testSent' : failure));
      setTone(result, success ? 'success' : 'danger');
      // Without this, the timer of an earlier test could erase the newer result before its five
      // seconds are up.
      window.clearTimeout(timer);
      timer = window.setTimeout(() => setText(result, ''), RESULT_SHOWN_MS);
    } finally {
      // Runs after a thrown error too, which would otherwise leave the button disabled.
      isInFlight = false;
      onChange();
    }
  }

  return ({ isDirty, isPending }) => {
    setDisabled(button, isDirty || isPending || isInFlight);
    setTitle(button, isDirty ? translate('attackProtection.notifications.testSaveFirst') : '');
  };
}
