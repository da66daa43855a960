/** For whatever shows settings that an imported file replaces. */
export type SettingsImport = {
  follow(reload: () => unknown): void;
  /** All at once; one that fails holds up no other. */
  reloadFollowers(): Promise<void>;
};

export function createSettingsImport(): SettingsImport {
  const followers: (() => unknown)[] = [];

  return {
    follow: (reload) => void followers.push(reload),
    async reloadFollowers() {
      await Promise.allSettled(followers.map(async (reload) => reload()));
    },
  };
}
