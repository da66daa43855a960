/*
 * Puts the app's identity, the startup decision and the updater's state together in one public
 * projection, and supplies the probe that checks the store folders. The identity is resolved once
 * and shared, whereas persistence, credentials and the updater are asked again for each
 * projection. An updater or a storage source that throws is read as null, so it shows in the
 * readiness and not as an exception.
 */
import { validateRequiredCredentials } from '../../config/config.ts';
import type { StorageFacts } from '../../modules/storage/runtimeStorage.ts';
import { normalizeUpdateDecision } from '../../modules/updater/updaterContract.ts';
import { lazy } from '../../utils/lazy.ts';
import { readOr } from '../../utils/readOr.ts';
import {
  type AppIdentity,
  type IdentitySources,
  type PublicIdentity,
  resolveAppIdentity,
  toPublicIdentityProjection,
} from './appIdentity.ts';
import { evaluateReleaseReadiness, type PublicReadiness, toPublicReadinessProjection } from './releaseReadiness.ts';
import { evaluateStartupReadiness, type PersistenceCheck } from './startupReadiness.ts';

/** Tells which release runs and whether it is ready to play. It only reports: the gameplay gate decides. */
export type ReleaseService = { getIdentity(): AppIdentity; getPublicProjection(): ReleaseProjection };

export type ReleaseProjection = { identity: PublicIdentity; readiness: PublicReadiness };

export type ReleaseServiceDeps = IdentitySources & {
  persistenceProbe: PersistenceProbe;
  /**
   * Typed unknown because the answer gets its shape only from normalizeUpdateDecision.
   */
  updateProvider: () => unknown;
};

export type PersistenceProbe = { check(): PersistenceCheck };

export function createReleaseService({
  persistenceProbe,
  updateProvider,
  ...sources
}: ReleaseServiceDeps): ReleaseService {
  // Shared by getIdentity and the projection, so that git is run once for both.
  const getIdentity = lazy(() => resolveAppIdentity(sources));

  return {
    getIdentity,
    getPublicProjection() {
      const persistence = persistenceProbe.check();
      const identity = getIdentity();
      const configuration = { valid: validateRequiredCredentials(sources.env).missing.length === 0 };
      const context = { currentVersion: identity.version, channel: identity.channel };
      const readiness = evaluateReleaseReadiness({
        startupDecision: evaluateStartupReadiness({ identity, configuration, persistence, runtimeSupport: null }),
        update: normalizeUpdateDecision(readOr(updateProvider, null), context),
        storage: persistence.storage,
      });
      return { identity: toPublicIdentityProjection(identity), readiness: toPublicReadinessProjection(readiness) };
    },
  };
}

/** Only looks: whether the stores have their folders. */
export function createPersistenceProbe(deps: {
  roots: readonly { resolveActiveRoot(): string }[];
  getStorageFacts: () => StorageFacts;
}): PersistenceProbe {
  return {
    check() {
      // Failing facts become null and leave initialized alone; the roots are judged by themselves.
      const storage = readOr(deps.getStorageFacts, null);
      // Stops at the first root that throws or answers with an empty path, and either makes this
      // false. With no roots at all, every() holds and persistence counts as initialized.
      const initialized = readOr(() => deps.roots.every((root) => root.resolveActiveRoot()), false);
      return { initialized, code: initialized ? null : 'persistence-root-unresolvable', storage };
    },
  };
}
