import type { Audit } from './audit.ts';
import type { Clock } from './clock.ts';
import type { Controller } from './controller.ts';
import type { Workspace } from './model.ts';
import type { Signer } from './signer.ts';

/** What every family of methods stands on. */
export type Core = { workspace: Workspace; clock: Clock; controller: Controller; audit: Audit; signer: Signer };
