import type { SharedSettingsChange, SharedSettingsPublicState } from './settings/terms.ts';
import type { OperationalPublicState } from './switches/terms.ts';

/** The two things that a workspace shares, as a screen sees them. */
export type WorkspaceSharedState = { operational: OperationalPublicState; settings: SharedSettingsPublicState };

export type WorkspaceChange = { kind: 'operational'; operational: OperationalPublicState } | SharedSettingsChange;
