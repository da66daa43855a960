import type { Tab } from './firefox.ts';
import type { Message } from './messages.ts';

type Navigation = { context: string; navigation: string | null; url: string };
type Fetch = Omit<Navigation, 'url'> & { request: { url: string }; errorText?: string };

const CALLED_OFF = 'NS_BINDING_ABORTED';
/** Where the bridge runs, and tells these itself. */
const BRIDGED = /^(https:\/\/[^/]+\.travian\.com|http:\/\/127\.0\.0\.1:\d+\/taloven-probe)\//;

/**
 * Tells that a load begins or fails; how far a document has come, its bridge tells. Answers the way to pass on what
 * the bridge says: it comes by another road, and must not overtake the start of its own document.
 */
export async function tellNavigations({ firefox, context }: Tab, tell: (message: Message) => void) {
  const event = (name: string, fields: Message = {}) => tell({ type: 'event', name, ...fields });
  const on = <Params extends { context: string }>(name: string, listener: (params: Params) => void) =>
    firefox.on<Params>(name, (params) => params.context === context && listener(params));
  let coming: string | null = null;

  await Promise.all([
    on<Navigation>('browsingContext.navigationStarted', ({ navigation }) => {
      coming = navigation;
      event('pagestart');
    }),
    on<Navigation>('browsingContext.load', ({ url }) => {
      if (BRIDGED.test(url)) return;
      coming = null;
      event('location', { url });
      event('load', { success: true });
    }),
    on<Fetch>('network.beforeRequestSent', ({ request }) => event('request', { url: request.url })),
    on<Fetch>('network.fetchError', ({ navigation, request, errorText: code }) => {
      event('requestfailed', { code, category: 'network' });
      if (navigation === null || navigation !== coming || code === CALLED_OFF) return;
      coming = null;
      // The engine shows its error page under that address.
      event('location', { url: request.url });
      event('load', { success: false, code });
    }),
  ]);

  return (message: Message) => {
    if (message.name === 'bridge' && message.connected) {
      if (coming === null) event('pagestart');
      coming = null;
    }
    tell(message);
  };
}
