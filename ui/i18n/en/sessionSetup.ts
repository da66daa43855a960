/**
 * Carries the English texts for choosing a game world, including why discovery found none and why
 * a saved world was not used. The diagnosis texts keep similar results apart: a list that was
 * present without cards, a list that was absent, and a list still loading when the wait ran out.
 * Their placeholders differ, so each needs its own values; 2 matched of 3 cards reads "2 of 3
 * cards usable". Both groups end in an "unknown" text that shows the raw reason, which keeps an
 * unrecognised result visible. The workspace texts also separate a saved world that was rejected
 * from an opened world that does not match.
 */
export const sessionSetup = {
  'sessionSetup.title': 'Select Game World',
  'sessionSetup.subtitle':
    'Your Travian Lobby account has more than one game world. Choose which one this bot should run in.',
  'sessionSetup.avatarLabel': 'Avatar',
  'sessionSetup.selectButton': 'Select',
  'sessionSetup.continueButton': 'Continue',
  'sessionSetup.noWorlds': 'No game worlds were found on this Lobby account.',
  'sessionSetup.errorGeneric': 'Could not select this world. Please try again.',
  'sessionSetup.retryButton': 'Retry discovery',
  'sessionSetup.cancelButton': 'Cancel and stop',
  'sessionSetup.retryingLabel': 'Retrying…',
  'sessionSetup.cancellingLabel': 'Cancelling…',
  'sessionSetup.roleLabel': 'Role',
  'sessionSetup.discoveryFoundNoWorlds': 'World discovery returned no selectable world on this Lobby pass.',
  'sessionSetup.openWorldByHand':
    'Open your game world by hand in the window of the game, in the tab that shows the lobby. Then press "Retry discovery".',
  'sessionSetup.errorRetryFailed': 'Retrying world discovery failed. Please try again.',
  'sessionSetup.errorCancelFailed': 'Cancelling did not stop the session cleanly. Please try again.',
  'sessionSetup.errorRefreshFailed': 'Could not refresh the status display. It will update on its own shortly.',
  'sessionSetup.diagnosis.ok': 'Discovery: the world list was read, {{matched}} of {{cards}} cards usable, at {{url}}.',
  'sessionSetup.diagnosis.worldListEmpty':
    'Discovery: the Lobby world list was present but held no world card ({{cards}} cards) at {{url}}.',
  'sessionSetup.diagnosis.containerMissing':
    'Discovery: the Lobby world list was not present on the opened page at {{url}}.',
  'sessionSetup.diagnosis.notSettled':
    'Discovery: the Lobby world list was still loading when the wait ran out ({{cards}} cards) at {{url}}.',
  'sessionSetup.diagnosis.pageUnavailable':
    'Discovery: the browser page was not available for reading the Lobby world list.',
  'sessionSetup.diagnosis.contextDestroyed':
    'Discovery: the Lobby page navigated away while the world list was being read at {{url}}.',
  'sessionSetup.diagnosis.evaluationFailed': 'Discovery: reading the Lobby world list failed at {{url}}.',
  'sessionSetup.diagnosis.unavailable': 'Discovery: no diagnosis was recorded for this Lobby pass.',
  'sessionSetup.diagnosis.unknown': 'Discovery: an unrecognised result was reported ({{reason}}).',
  'sessionSetup.worldContext.unbound':
    'Workspace: this workspace is not bound to a game world yet, so the world has to be chosen here.',
  'sessionSetup.worldContext.foreignWorkspace':
    'Workspace: the world saved on this computer belongs to a different workspace, so it was not used.',
  'sessionSetup.worldContext.unscoped':
    'Workspace: the world saved on this computer cannot be proven to belong to this workspace, so it was not used.',
  'sessionSetup.worldContext.hostMismatch':
    'Workspace: this workspace is bound to {{boundHost}}, which is not the world saved on this computer.',
  'sessionSetup.worldContext.enteredHostMismatch':
    'Workspace: the world that opened is not the one this workspace is bound to ({{boundHost}}). Pick that world instead.',
  'sessionSetup.worldContext.unknown': 'Workspace: the saved world was not used ({{reason}}).',
};
