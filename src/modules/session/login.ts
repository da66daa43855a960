import type { Config } from '../../config/config.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { ElementHandle, GamePage } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { isPageCoveredError } from '../../utils/pageInputGate.ts';
import { hostOf } from './addresses.ts';
import type { EnterLoginField } from './loginField.ts';
import { detectAuthRequired } from './pageState.ts';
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
type LoginForm = { username: ElementHandle; password: ElementHandle; submit: ElementHandle };

const PASSWORD = 'input[name="password"]';
const FORM = {
  username: `form:has(${PASSWORD}) input[name="name"]`,
  password: PASSWORD,
  submit: `form:has(${PASSWORD}) [type="submit"]`,
} as const;

const ANSWER_TIMEOUT_MS = 60_000;
const RESOURCE_VIEW = '/dorf1.php';

const log = createLogger('LOGIN', '🔑');

export function createLogin({ config, selectedWorldStore, pageCover, enterLoginField }: LoginDeps): Login {
  let refused: Credentials | null = null;

  return {
    allowAnotherTry() {
      refused = null;
    },
    async logIn(page) {
      if (pageCover.refusePageCovered('LOGIN')) return 'page-covered';
      if (hostOf(page.url()) === hostOf(config.lobbyUrl)) return 'lobby-login-required';
      const worldUrl = selectedWorldStore.getSelectedGameWorldUrl();
      // Nobody but the selected world is told the password.
      if (!worldUrl || !page.url().startsWith(`${worldUrl}/`)) return 'login-form-not-found';
      const { username, password } = config;
      if (!username || !password) return 'login-credentials-missing';
      if (refused?.username === username && refused.password === password) return 'login-refused';

      const form = await findForm(page);
      if (!form) return 'login-form-not-found';
      const failure = await submit(page, form, { username, password });
      if (failure) return failure;

      if (await detectAuthRequired(page, worldUrl)) {
        refused = { username, password };
        return 'login-refused';
      }
      if (!page.url().includes(RESOURCE_VIEW)) {
        await page.goto(worldUrl + RESOURCE_VIEW, { waitUntil: 'domcontentloaded' });
      }
      return (await detectAuthRequired(page, worldUrl)) ? 'login-failed' : null;
    },
  };

  async function submit(
    page: GamePage,
    form: LoginForm,
    { username, password }: Credentials,
  ): Promise<SessionFailure | null> {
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
      await humanMouseClick(page, form.submit);
      return await answer;
    } catch (error) {
      if (isPageCoveredError(error)) return 'page-covered';
      log.warn(`The login form could not be filled (${safeErrorMessage(error)}).`);
      return 'login-input-failed';
    }
  }
}

async function findForm(page: GamePage): Promise<LoginForm | null> {
  const [username, password, submit] = await Promise.all([
    page.$(FORM.username),
    page.$(FORM.password),
    page.$(FORM.submit),
  ]);
  return username && password && submit ? { username, password, submit } : null;
}
