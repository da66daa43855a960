/** Gives the control page its command object in the app's web view. The app runs it before any script of the page. */
import { COMMAND_OBJECT_NAME } from '../src/control/commandObject.ts';
import type { AppPort } from './appConnection.ts';
import { createAndroidCommandObject } from './commandObject.ts';

const PORT_PROPERTY = 'talovenUiBridge';
const STYLESHEETS = { talovenAndroidStylesheet: 'android', talovenAndroidModulesStylesheet: 'modules' };

const port: AppPort | null = Reflect.get(window, PORT_PROPERTY) ?? null;
Reflect.deleteProperty(window, PORT_PROPERTY);
Object.defineProperty(window, COMMAND_OBJECT_NAME, { value: createAndroidCommandObject(port), enumerable: true });

if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', attachStylesheets, { once: true });
else attachStylesheets();

/** After the page's own, so that they win among equals. */
function attachStylesheets(): void {
  for (const [id, name] of Object.entries(STYLESHEETS)) {
    const href = `/ui_android/${name}.css`;
    document.head.append(Object.assign(document.createElement('link'), { id, rel: 'stylesheet', href }));
  }
}
