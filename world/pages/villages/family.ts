/*
 * Routes the requests of the two village views and of the dialogs for finishing and cancelling
 * orders. An order arrives as query parameters on a view's own address and ends in a redirect to
 * the plain path. A dialog's address answers two ways: POST acts on the world and returns data,
 * while other methods return the dialog. The queue states can make finishing refuse or answer
 * late.
 */
import { cancelOrder, finishNow, placeOrder } from '../../model/construction.ts';
import { refuse } from '../../model/refusal.ts';
import { data, type Handler, type PageFamily, page, redirect, type Visit } from '../../visit.ts';
import { cancelDialog, finishNowDialog } from './queue.ts';
import { resourceView } from './resourceView.ts';
import { villageCentre } from './villageCentre.ts';

const SLOW_FINISH_MS = 15_000;

/** A view's address also takes the orders of its slots, and then shows the plain view. */
const view =
  (show: Handler): Handler =>
  (visit) => {
    const { query, url } = visit;
    if (query.get('action') !== 'build') return show(visit);
    takeOrder(visit);
    // Only the path is kept, so reloading the page that follows doesn't place the order again.
    return redirect(url.pathname);
  };

function takeOrder({ world, village, query }: Visit): void {
  const slotId = Number(query.get('id'));
  const gid = Number(query.get('gid'));
  placeOrder(world, village, { slotId, gid, checksum: query.get('checksum') ?? '' });
}

export const villagePages: PageFamily = {
  routes: {
    '/dorf1.php': view(resourceView),
    '/dorf2.php': view(villageCentre),
    '/village/finish-now': (visit) => {
      const { world, village, method, states } = visit;
      if (method !== 'POST') return page(finishNowDialog(visit));
      if (states.queue.use === 'ignored') refuse(world, village, 'finishing', 'ignored');
      // When ignored, finishNow isn't called and the answer says finished: false.
      const finished = states.queue.use !== 'ignored' && finishNow(world, village);
      return { ...data({ finished }), ...(states.queue.use === 'slow' && { delayMs: SLOW_FINISH_MS }) };
    },
    '/village/cancel-order': ({ world, village, method, query, form }) => {
      if (method !== 'POST') return page(cancelDialog(Number(query.get('order'))));
      cancelOrder(world, village, Number(form.get('order')));
      return data({});
    },
  },
};
