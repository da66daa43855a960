/*
 * Decides which calls and subscriptions of the page may pass. A name is admitted only when
 * isServed finds it among the own keys of SERVED_OPERATIONS; the entry's value then tells which
 * module must be allowed before the call runs, and null asks for none. UI_EVENT_CHANNEL gives each
 * subscription the channel name that its events are sent under.
 */
import type { CommandEvents, CommandOperations } from '../../../control/commandObjectTypes.ts';
import { NEW_ATTACK_EVENT } from '../../../core/newAttackEvents.ts';

/**
 * Derived from the table's keys, so a new entry there widens this type, and UI_METHODS no longer
 * compiles until it has a method of that name.
 */
export type UiMethodName = keyof typeof SERVED_OPERATIONS;
export type UiModule = 'farm' | 'npcExchange' | 'hero';

/** The operations of the command object that a phone serves, each with the module that its build must have for it. */
export const SERVED_OPERATIONS = {
  startBot: null,
  stopBot: null,
  getBotStatus: null,
  getLogHistory: null,
  getActivitySnapshot: null,
  getActivityJournal: null,
  getWorkspaceSharedState: null,
  getAttackProtectionSettings: null,
  setAttackProtectionSettings: null,
  resetAttackProtectionSettings: null,
  sendTestTelegramNotification: null,
  getTelegramBotTokenStatus: null,
  setTelegramBotToken: null,
  clearTelegramBotToken: null,
  getLongBreakSettings: null,
  setLongBreakSettings: null,
  resetLongBreakSettings: null,
  getAppSettings: null,
  setLanguage: null,
  getSessionSetupState: null,
  selectGameWorld: null,
  continueSessionEstablishment: null,
  retrySessionEstablishment: null,
  cancelSessionEstablishment: null,
  executeCommand: null,
  getFarmSettings: 'farm',
  setFarmSettings: 'farm',
  resetFarmSettings: 'farm',
  getFarmInactiveFinder: 'farm',
  enqueueFarmScout: 'farm',
  cancelFarmScout: 'farm',
  getFarmScoutStatus: 'farm',
  getFarmScoutSettings: 'farm',
  setFarmScoutSettings: 'farm',
  getNpcSettings: 'npcExchange',
  setNpcSettings: 'npcExchange',
  resetNpcSettings: 'npcExchange',
  getHeroOverview: 'hero',
  saveHeroSettings: 'hero',
  setHeroMode: 'hero',
} as const satisfies { [Name in keyof CommandOperations]?: UiModule | null };

/** The subscriptions that reach the back end, each with its channel. */
export const UI_EVENT_CHANNEL = {
  onLog: 'bot:log',
  onActivity: 'activity:changed',
  onNewAttack: NEW_ATTACK_EVENT,
} as const satisfies { [Name in keyof CommandEvents]?: string };

export function isServed(name: unknown): name is UiMethodName {
  // Looks at own keys only: with the in operator, inherited names such as constructor would pass.
  return typeof name === 'string' && Object.hasOwn(SERVED_OPERATIONS, name);
}
