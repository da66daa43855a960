/**
 * Covers saving, discarding and resetting a settings form, and the problems of saving settings
 * that a shared account holds. The reset question has a separate line for what is lost, whose
 * placeholder takes the finished list as one text. When another device changed the settings, the
 * user gets two ways on, reloading or reapplying the own change, while the failure texts state
 * plainly that nothing was saved.
 */
export const settings = {
  'settings.save': 'Save changes',
  'settings.reset': 'Reset to defaults',
  'settings.unsaved': 'unsaved changes',
  'settings.drop': 'Discard changes',
  'settings.resetAsk.title': 'Reset these settings to their defaults?',
  'settings.resetAsk.body': 'Every setting of this form gets its default value.',
  'settings.resetAsk.losses': 'This is lost: {{losses}}.',
  'sharedSettings.changedElsewhere': 'Settings changed on another device.',
  'sharedSettings.reload': 'Reload',
  'sharedSettings.reapply': 'Reapply my change',
  'sharedSettings.unreachable': 'The shared account could not be reached. Nothing was saved.',
  'sharedSettings.publishFailed': 'The shared settings could not be saved. Nothing was saved.',
  'sharedSettings.worldUnavailable':
    "These settings belong to the shared account's game world, which this device cannot confirm yet. Nothing was saved.",
};
