import type { AutoDodgeUiSnapshot } from '../../src/modules/autoDodge/uiSnapshot.ts';
import { translate } from '../i18n/translate.ts';
import { joinFacts } from './format.ts';

/** What is told of a dodge, which sends nobody in a dry run. */
export const tellDodge = (text: string, isDryRun: boolean): string =>
  joinFacts(text, isDryRun && translate('hero.runs.outcome.dryRun'));

export const isDryMode = ({ mode }: Pick<AutoDodgeUiSnapshot, 'mode'>): boolean => mode !== 'live';
