import type { Config } from '../../config/config.ts';
import { hostOf } from '../../game/addresses.ts';
import { beginAnewIfChanged, FORM_CHANGED } from '../../game/forms.ts';
import { PAGE_SIGNS } from '../../game/pageSigns.page.ts';
import { detectAuthRequired } from '../../game/pageState.ts';
import { createLogger } from '../../logging/logger.ts';
import { MINUTE_MS } from '../../utils/durations.ts';
import { errorCode, safeErrorMessage } from '../../utils/errors.ts';
import type { ElementHandle, GamePage } from '../../utils/gamePage.ts';
import { HUMAN_MOUSE_TARGET_CHANGED, humanMouseClick } from '../../utils/hand/click.ts';
import { isPageCoveredError } from '../../utils/pageInputGate.ts';
import { readLoginField } from './loginField.page.ts';
import type { EnterLoginField } from './loginField.ts';
import type { SelectedWorldStore } from './selectedWorld.ts';
import type { SessionFailure } from './sessionFailure.ts';

/** Signs in at the selected world's login form. */
export type Login = {
  /** Answers null once the page is in the game. */
  logIn(page: GamePage): Promise<SessionFailure | null>;
  /** A refused login is not tried again with the same name and password until the owner wants it. */
  allowAnotherTry(): void;
};

export type LoginDeps = {
  config: Pick<Config, 'lobbyUrl' | 'username' | 'password'>;
  selectedWorldStore: Pick<SelectedWorldStore, 'getSelectedGameWorldUrl'>;
  pageCover: { refusePageCovered(site: string): boolean };
  enterLoginField: EnterLoginField;
};

type Credentials = Pick<Config, 'username' | 'password'>;
/** It is not made again until then. */
type FailedLogin = Credentials & { as: 'login-refused' | 'login-failed'; until: number };
type LoginForm = { username: ElementHandle; password: ElementHandle; submit: ElementHandle };

const PASSWORD = PAGE_SIGNS.passwordField;
const FORM = {
  username: `form:has(${PASSWORD}) input[name="name"]`,
  password: PASSWORD,
  submit: `form:has(${PASSWORD}) [type="submit"]`,
} as const;

const ANSWER_TIMEOUT_MS = 60_000;
const NEXT_TRY_AFTER_MS = 5 * MINUTE_MS;
const RESOURCE_VIEW = '/dorf1.php';

const log = createLogger('LOGIN', '🔑');

export function createLogin({ config, selectedWorldStore, pageCover, enterLoginField }: LoginDeps): Login {
  let failed: FailedLogin | null = null;

  return {
    allowAnotherTry() {
      failed = null;
    },
    async logIn(page) {
      if (pageCover.refusePageCovered('LOGIN')) return 'page-covered';
      if (hostOf(page.url()) === hostOf(config.lobbyUrl)) return 'lobby-login-required';
      const worldUrl = selectedWorldStore.getSelectedGameWorldUrl();
      // Nobody but the selected world is told the password.
      const isInWorld = () => page.url().startsWith(`${worldUrl}/`);
      if (!worldUrl || !isInWorld()) return 'login-form-not-found';
      const addresses = { lobbyUrl: config.lobbyUrl, gameWorldUrl: worldUrl };
      const { username, password } = config;
      if (!username || !password) return 'login-credentials-missing';
      if (failed?.username === username && failed.password === password && Date.now() < failed.until) return failed.as;

      const loadAnew = () => page.goto(`${worldUrl}/`, { waitUntil: 'domcontentloaded' }).catch(() => null);
      const openAndSubmit = async (isAnew: boolean) => {
        let form = isAnew ? null : await findForm(page);
        if (isAnew || (!form && !(await page.$(PASSWORD)))) {
          // What stands in its place, such as a maintenance page, may long be over.
          await loadAnew();
          form = isInWorld() ? await findForm(page) : null;
        }
        return form ? submit(page, form, { username, password }) : 'login-form-not-found';
      };
      const failure = await beginAnewIfChanged(openAndSubmit, (answer) => answer === FORM_CHANGED);
      // A form that hears no press stays as it is: the next login finds another.
      if (failure === 'login-not-answered') await loadAnew();
      if (failure) return failure === FORM_CHANGED ? 'login-input-failed' : failure;

      if (await detectAuthRequired(page, addresses)) {
        // Only the form itself refuses: an error page in its place says nothing of the password.
        const outcome = (await page.$(PASSWORD))
          ? ({ as: 'login-refused', until: Infinity } as const)
          : ({ as: 'login-failed', until: Date.now() + NEXT_TRY_AFTER_MS } as const);
        failed = { username, password, ...outcome };
        return failed.as;
      }
      if (!page.url().includes(RESOURCE_VIEW)) {
        await page.goto(worldUrl + RESOURCE_VIEW, { waitUntil: 'domcontentloaded' });
      }
      return (await detectAuthRequired(page, addresses)) ? 'login-failed' : null;
    },
  };

  async function submit(
    page: GamePage,
    form: LoginForm,
    { username, password }: Credentials,
  ): Promise<SessionFailure | typeof FORM_CHANGED | null> {
    try {
      await enterLoginField(page, {
        handle: form.username,
        selector: FORM.username,
        value: username,
        field: 'username',
      });
      await enterLoginField(page, {
        handle: form.password,
        selector: FORM.password,
        value: password,
        field: 'password',
      });
      const answer = page.waitForNavigation({ waitUntil: 'domcontentloaded', timeout: ANSWER_TIMEOUT_MS }).then(
        () => null,
        () => 'login-not-answered' as const,
      );
      // The game's refusal of a stray key would count as one of the password.
      await humanMouseClick(page, form.submit, { isStillRight: () => isFilled(form, { username, password }) });
      return await answer;
    } catch (error) {
      if (isPageCoveredError(error)) return 'page-covered';
      if (errorCode(error) === HUMAN_MOUSE_TARGET_CHANGED) return FORM_CHANGED;
      log.warn(`The login form could not be filled (${safeErrorMessage(error)}).`);
      return 'login-input-failed';
    }
  }
}

async function isFilled(form: LoginForm, credentials: Credentials): Promise<boolean> {
  const fields = await Promise.all([form.username.evaluate(readLoginField), form.password.evaluate(readLoginField)]);
  return fields[0].length === credentials.username.length && fields[1].length === credentials.password.length;
}

async function findForm(page: GamePage): Promise<LoginForm | null> {
  const [username, password, submit] = await Promise.all([
    page.$(FORM.username),
    page.$(FORM.password),
    page.$(FORM.submit),
  ]);
  return username && password && submit ? { username, password, submit } : null;
}
