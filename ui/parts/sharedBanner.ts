/*
 * Finds a banner, its text and its two buttons by ids that begin with a common prefix, wires the
 * buttons to the caller's two actions once, and hands back a function that redraws the banner for
 * a notice. It keeps no notice of its own, so each call sets the text and both buttons anew.
 */
import type { TextKey } from '../i18n/dictionaries.ts';
import { translate } from '../i18n/translate.ts';
import { setHidden, setText } from './draw.ts';
import { buttonById, byId } from './elements.ts';
import { letGo } from './letGo.ts';

/** What the workspace has to say to a settings form; null when nothing. */
export type SharedNotice = 'conflict' | 'changed' | 'read-only' | null;

type SharedBannerActions = { reload(): Promise<void>; reapply(): Promise<void> };

const TEXTS: Readonly<Record<NonNullable<SharedNotice>, TextKey>> = {
  conflict: 'sharedSettings.changedElsewhere',
  changed: 'sharedSettings.changedElsewhere',
  'read-only': 'workspace.readOnly.hint',
};

/** Stands over a form whose settings several devices share. */
export function createSharedBanner(
  prefix: string,
  { reload, reapply }: SharedBannerActions,
): (notice: SharedNotice) => void {
  const banner = byId(`${prefix}SharedBanner`);
  const text = byId(`${prefix}SharedBannerText`);
  const reloadButton = buttonById(`${prefix}SharedReload`);
  const reapplyButton = buttonById(`${prefix}SharedReapply`);
  reloadButton.addEventListener('click', () => letGo(reload()));
  reapplyButton.addEventListener('click', () => letGo(reapply()));

  return (notice) => {
    setHidden(banner, notice === null);
    setText(text, notice === null ? '' : translate(TEXTS[notice]));
    // Reloading is offered for both kinds of change, reapplying for a conflict alone; a read-only
    // notice therefore shows its text with no button.
    setHidden(reloadButton, notice !== 'conflict' && notice !== 'changed');
    setHidden(reapplyButton, notice !== 'conflict');
  };
}
