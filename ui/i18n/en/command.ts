/**
 * Supplies the English sentences that explain why a command was refused, looked up by flat dotted
 * keys. Each text also tells what still works or what to do next, so a key fits only the refusal
 * whose outcome it describes: the unreachable case states that nothing changed, while the
 * unavailable case says the switch still acts on this device. None of them has a placeholder, so
 * they can be shown exactly as stored.
 */
export const command = {
  'command.refusal.sharedPending':
    'The shared account has not been confirmed yet, so modules can only be switched OFF for now.',
  'command.refusal.sharedConflict':
    'Settings changed on another device. The current state is shown; apply your change again if you still want it.',
  'command.refusal.sharedNotPermitted': 'The OWNER has not allowed you to change shared settings or modules.',
  'command.refusal.sharedUnreachable':
    'The shared account could not be reached, so nothing changed. Stop Bot still stops this device.',
  'command.refusal.sharedUnavailable':
    'Shared module control is not available on this server yet; the switch acts on this device only.',
  'command.refusal.sharedFailed': 'The shared module state could not be changed.',
  'command.refusal.botNotReady': 'Start the bot on this device first.',
  'command.refusal.executorNotHeld':
    'This device is not the Active Executor. Only the Active Executor runs gameplay; switch control on the DUAL page.',
  'command.refusal.notReady': 'The app is not ready for gameplay yet (storage or startup still pending).',
  'command.refusal.moduleUnsupported': 'The TALOVEN server does not support this module yet, so it stays off.',
};
