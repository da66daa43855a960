import type { InspectionPolicy } from '../../application/inspectionPolicy.ts';
import { type StoragePersistencePolicy, storagePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';

export type SettingsCommandGuard = ReturnType<typeof createSettingsCommandGuard>;

export type SettingsCommandGuardDeps = {
  inspectionPolicy: Pick<InspectionPolicy, 'isReadOnly' | 'refuseSettingsChange' | 'refuseControlSettingsChange'>;
  persistencePolicy?: StoragePersistencePolicy;
};

/** Stands before every settings change. Each answers the refusal, or null when the change may go on. */
export function createSettingsCommandGuard({
  inspectionPolicy,
  persistencePolicy = storagePersistencePolicy,
}: SettingsCommandGuardDeps) {
  const refuseSave = () => (persistencePolicy.isPersistenceBlocked() ? persistencePolicy.refuseSettingsChange() : null);

  return {
    refuseChange: () => (inspectionPolicy.isReadOnly() ? inspectionPolicy.refuseSettingsChange() : refuseSave()),
    /** The same, in the shape of a control command. */
    refuseControlChange() {
      if (inspectionPolicy.isReadOnly()) return inspectionPolicy.refuseControlSettingsChange();
      return persistencePolicy.isPersistenceBlocked() ? persistencePolicy.refuseControlSettingsChange() : null;
    },
    /** For what inspection mode leaves free, such as the language. */
    refuseSave,
  };
}
