/*
 * Offers the browser proxy service as commands: reading goes straight to the service, saving has
 * to pass the guard first, and checking logs the exit address or the failure. The service's
 * answers are returned unchanged, so a failed save or check reaches the caller as an answer as
 * well as a warning in the log. Settings and checks log under separate names.
 */
import { createLogger } from '../../logging/logger.ts';
import type { BrowserProxyService, ProxySaveResult } from '../../modules/proxy/browserProxyService.ts';
import type { SettingsRefusal } from './settingsAnswer.ts';
import type { SettingsCommandGuard } from './settingsGuard.ts';

export type ProxyCommands = {
  getBrowserProxySettingsCommand: BrowserProxyService['getSettings'];
  /** The running browser keeps its way out. */
  saveBrowserProxySettingsCommand(input: unknown): ProxySaveResult | SettingsRefusal;
  checkBrowserProxyCommand: () => ReturnType<BrowserProxyService['check']>;
};

export type ProxyCommandsDeps = {
  proxy: Pick<BrowserProxyService, 'getSettings' | 'save' | 'check'>;
  guard: Pick<SettingsCommandGuard, 'refuseChange'>;
};

const settingsLog = createLogger('PROXY SETTINGS', '🌐');
const log = createLogger('PROXY', '🌐');

/**
 * getSettings is handed over as a bare function, so it must not depend on being called as a method
 * of the service.
 */
export function createProxyCommands({ proxy, guard }: ProxyCommandsDeps): ProxyCommands {
  return {
    getBrowserProxySettingsCommand: proxy.getSettings,
    saveBrowserProxySettingsCommand(input) {
      const refusal = guard.refuseChange();
      if (refusal) return refusal;
      const answer = proxy.save(input);
      if (answer.success) {
        settingsLog.info(`Saved (${answer.settings.enabled ? 'on' : 'off'}); applies at the next browser start.`);
      } else {
        settingsLog.warn(`Not saved: ${answer.error}`, '🌐');
      }
      return answer;
    },
    async checkBrowserProxyCommand() {
      // Asks no guard, so an address can be checked while changes are refused. A missing country
      // is logged as N.A.
      const answer = await proxy.check();
      const { check } = answer;
      if (check.ok) log.info(`Check IP: exit IP ${check.ip} (${check.country ?? 'N.A.'})`);
      else log.warn(`Check IP failed: ${check.code}`, '🌐');
      return answer;
    },
  };
}
