import { join } from 'node:path';
import { createLogger } from '../../../logging/logger.ts';
import { asText, fieldsOf } from '../../../utils/readers.ts';
import { createHeldJsonFile } from '../../storage/heldJsonFile.ts';
import { isConfiguredOasisFarmList } from '../oasisFarmLists.ts';
import type { FarmListView } from '../page/farmLists.page.ts';

type NamedList = Pick<FarmListView, 'listId' | 'name'>;

/**
 * Answers under which name the settings may know a list. One that is renamed in the game keeps its yellow targets for as
 * long as the settings hold its old name, and no other list bears it.
 */
export type RecallOasisListNames = (
  host: string,
  lists: readonly NamedList[],
  config: Parameters<typeof isConfiguredOasisFarmList>[1],
) => (list: NamedList) => string | null;

const FILE_NAME = 'oasisListNames.json';

export function createOasisListNames(rootDir: () => string): RecallOasisListNames {
  const file = createHeldJsonFile(() => join(rootDir(), FILE_NAME), createLogger('FARM', '🌾'));

  return (host, lists, config) => {
    const stored = file.read();
    /** By world and list, the name under which its yellow swords were allowed. */
    const names = new Map(Object.entries(fieldsOf(stored.state === 'loaded' ? stored.value : null)));
    const keyOf = (listId: string) => `${host}/${listId}`;
    const unknown = lists.flatMap(({ listId, name }) =>
      listId && isConfiguredOasisFarmList(name, config) && names.get(keyOf(listId)) !== name
        ? [[keyOf(listId), name] as const]
        : [],
    );
    for (const [key, name] of unknown) names.set(key, name);
    if (unknown.length > 0) file.write(Object.fromEntries(names));

    const shownNames = new Set(lists.map(({ name }) => name));
    return ({ listId, name }) => {
      const oldName = listId ? asText(names.get(keyOf(listId))) : null;
      return oldName === null || shownNames.has(oldName) ? name : oldName;
    };
  };
}
