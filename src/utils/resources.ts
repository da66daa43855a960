/** In the game's order, which also decides between equals. */
export const RESOURCE_KEYS = ['wood', 'clay', 'iron', 'crop'] as const;

export type ResourceKey = (typeof RESOURCE_KEYS)[number];

export type PerResource<T> = Record<ResourceKey, T>;

export function eachResource<T>(read: (key: ResourceKey) => T): PerResource<T> {
  return { wood: read('wood'), clay: read('clay'), iron: read('iron'), crop: read('crop') };
}
