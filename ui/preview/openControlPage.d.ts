declare module '*/openControlPage.mjs' {
  import type { BrowserContext, Page } from 'playwright-core';
  import type { ControlPagePreview } from './install.ts';

  export type Preview = { folder: string; commands: string; remove(): void };
  export function buildPreview(): Promise<Preview>;
  export function openControlPage(
    context: BrowserContext,
    preview: Preview,
    options?: Partial<Pick<ControlPagePreview, 'state' | 'language' | 'answers'>>,
  ): Promise<Page>;
}
