/** Proves that a press is made inside the build worker's hold of the page. It has nothing but its identity. */
export type BuildCapabilityToken = symbol;

export type BuildExecutionAuthority = Readonly<{
  /** The token is good while the work runs, and never again. */
  runAuthorized<T>(work: (token: BuildCapabilityToken) => T | Promise<T>): Promise<T>;
  validate(token: unknown): boolean;
}>;

export type ExecutionOwnership = {
  kind: typeof EXECUTION_OWNERSHIP_CAPABILITY_KIND;
  capabilityToken: BuildCapabilityToken;
};

export const EXECUTION_OWNERSHIP_CAPABILITY_KIND = 'runtime-capability';

let productionAuthority: BuildExecutionAuthority | null = null;

export function createBuildExecutionCapabilityAuthority(): BuildExecutionAuthority {
  const live = new Set<unknown>();
  return Object.freeze<BuildExecutionAuthority>({
    async runAuthorized(work) {
      const token = Symbol('build-execution-capability');
      live.add(token);
      try {
        return await work(token);
      } finally {
        live.delete(token);
      }
    },
    validate: (token) => live.has(token),
  });
}

/** The one authority whose tokens the executor accepts. A process gives it out once. */
export function claimProductionBuildExecutionAuthority(): BuildExecutionAuthority {
  if (productionAuthority) {
    throw new Error(
      'claimProductionBuildExecutionAuthority: the production BUILD execution authority has already been claimed for this process. Only buildRuntime may claim it, and only once.',
    );
  }
  productionAuthority = createBuildExecutionCapabilityAuthority();
  return productionAuthority;
}

export function validateProductionBuildExecutionCapability(token: unknown): boolean {
  return productionAuthority?.validate(token) ?? false;
}
