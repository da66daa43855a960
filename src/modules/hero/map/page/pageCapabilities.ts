import type { GamePage } from '../../../../utils/gamePage.ts';

export type MapCapabilities = Readonly<Record<'networkResponses' | 'hover' | 'mouseDrag', boolean>>;

/** How a page says that it cannot do what was asked. */
export const UNSUPPORTED_PAGE_API_CODE = 'android-adapter-unsupported';

export function pageCapabilitiesOf({ capabilities = {} }: Pick<GamePage, 'capabilities'>): MapCapabilities {
  const { networkResponses = true, hover = true, mouseDrag = true } = capabilities;
  return { networkResponses, hover, mouseDrag };
}
