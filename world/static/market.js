/** Sending goods, offers, and the merchant who exchanges goods for gold. */

const TABS = ':is(#marketplaceSendResources, #marketplaceOffer)';
/**
 * Keeps the digits only, so separators and direction marks fall away: '1,250' gives 1250. A text
 * without digits gives 0, and a minus sign is lost.
 */
const numberIn = (text) => Number(text.replace(/\D/g, ''));
/**
 * Sets a separator before every third digit from the right, 1234567 becoming 1,234,567, and puts
 * the sign in front by itself. The outer marks keep the number reading left to right on pages
 * written the other way.
 */
const grouped = (value) =>
  `\u202D${value < 0 ? '\u2212' : ''}${String(Math.abs(value)).replace(/\B(?=(\d{3})+$)/g, document.documentElement.dataset.thousands ?? ',')}\u202C`;

function enable(control, isEnabled) {
  control.disabled = !isEnabled;
  control.classList.toggle('disabled', !isEnabled);
}

/** Free merchants of the open tab, and how many an amount needs. */
const merchants = {
  // The text reads free/all, and only the part before the slash counts.
  free: () => numberIn(document.querySelector('.merchantsInformation .available .value').textContent.split('/')[0]),
  // A merchant who is partly loaded counts as a whole one: 1250 goods at 500 each need 3.
  needed: (total) => Math.ceil(total / numberIn(document.querySelector('.merchantsInformation .capacity .value').textContent)),
};

/**
 * Gives each redraw's request an address of its own.
 */
let redrawn = 0;

/** Brings stock, gold, the page's data and its tab up to date in one step. */
async function redraw() {
  const address = new URL(location.href);
  address.searchParams.set('redrawn', ++redrawn);
  const answer = await fetch(address);
  const fresh = new DOMParser().parseFromString(await answer.text(), 'text/html');
  // Late content is unpacked here because the page's own unpacking runs only once, when it loads.
  for (const template of fresh.querySelectorAll(`${TABS} template`)) template.replaceWith(template.content);
  // Whole elements are exchanged. Presses and input are heard on the document, so the new ones
  // work without being wired again.
  for (const part of ['#stockBar', '.ajaxReplaceableGoldAmount', TABS]) {
    document.querySelector(part)?.replaceWith(fresh.querySelector(part));
  }
  const resourcesIn = ({ scripts }) => [...scripts].find(({ textContent }) => textContent.includes('var resources'));
  // A script that comes from DOMParser does not run. One created in this document does as soon as
  // it is inserted, and so renews the page's resources.
  const script = document.createElement('script');
  script.textContent = resourcesIn(fresh).textContent;
  resourcesIn(document).replaceWith(script);
  // The new tab may name a delay of its own, so each redraw plans the next one.
  redrawLater();
}

function redrawLater() {
  const afterMs = document.querySelector(TABS)?.dataset.againAfter;
  if (afterMs) setTimeout(redraw, Number(afterMs));
}
document.addEventListener('DOMContentLoaded', redrawLater);

/** What the coordinate fields say, once both are filled. */
function aim() {
  const [x, y] = ['x', 'y'].map((name) => document.querySelector(`.targetSelection [name="${name}"]`).value);
  // The values are still texts here, so a coordinate of '0' counts as filled.
  return x && y ? `x=${x}&y=${y}` : '';
}

function checkSending() {
  const tab = document.querySelector('#marketplaceSendResources');
  const goods = [...tab.querySelectorAll('.resourceSelection .inputRatio')].map((ratio) => ({
    amount: numberIn(ratio.querySelector('input').value),
    stock: numberIn(ratio.querySelector('.denominator').textContent),
  }));
  const total = goods.reduce((sum, { amount }) => sum + amount, 0);
  const [totalShown, merchantsShown] = tab.querySelectorAll('.summary .nominator');
  totalShown.textContent = grouped(total);
  merchantsShown.textContent = merchants.needed(total);
  // The target on show must belong to the coordinates now in the fields. Changing them closes the
  // button until the new place has been looked up.
  const isAimed = tab.querySelector('.targetWrapper') && tab.dataset.aim === aim();
  const isThere = goods.every(({ amount, stock }) => amount <= stock);
  enable(tab.querySelector('.send'), isAimed && total > 0 && isThere && merchants.needed(total) <= merchants.free());
}

document.addEventListener('focusout', async ({ target }) => {
  const selection = target.closest('.targetSelection');
  const tab = target.closest('#marketplaceSendResources');
  const asked = selection && aim();
  if (!asked || asked === tab.dataset.aim) return;
  // The question is noted before the request goes out: the same coordinates are not asked twice,
  // and a late answer can be told from the current one.
  tab.dataset.aim = asked;
  // Without the old target checkSending closes the button while the answer is on its way.
  selection.querySelector('.targetWrapper')?.remove();
  checkSending();
  const answer = await fetch(`/market/target?${asked}`);
  const found = await answer.text();
  // Other coordinates were asked for in the meantime, and their answer is the one to show.
  if (tab.dataset.aim !== asked) return;
  for (const old of selection.querySelectorAll('div')) old.remove();
  selection.insertAdjacentHTML('beforeend', found);
  checkSending();
});

Game.onPress('#marketplaceSendResources .send', async () => {
  const fields = document.querySelectorAll('#marketplaceSendResources :is(input[type="text"], input:checked)');
  await Game.post('/market/send', Object.fromEntries([...fields].map(({ name, value }) => [name, value])));
  redraw();
});

/** Both sides of the offer in the open dialog. */
const offerSides = () =>
  [...document.querySelectorAll('.resourcePicker')].map((picker) => {
    const input = picker.querySelector('input');
    const chosen = picker.querySelector('.active');
    // The world is told a resource by its place among the picker's buttons, counted from 0, so
    // their order matters.
    const resource = [...picker.querySelectorAll('.selectResource')].indexOf(chosen);
    return { picker, input, resource, amount: numberIn(input.value), stock: Number(chosen.dataset.stock) };
  });

function checkOffer() {
  const { form } = document.querySelector('#createOfferForm').dataset;
  const [give, want] = offerSides();
  give.picker.querySelector('.denominator').textContent = grouped(give.stock);
  // The wanted side shows the given amount as its limit, so it changes with every entry on the
  // other side.
  want.picker.querySelector('.denominator').textContent = grouped(give.amount);
  want.input.disabled = give.amount === 0 || form === 'lockedWant';
  // Both sides need an amount, and a resource cannot be offered for itself.
  const isTrade = give.amount > 0 && want.amount > 0 && give.resource !== want.resource;
  const isThere = give.amount <= give.stock && merchants.needed(give.amount) <= merchants.free();
  enable(document.querySelector('#createOfferForm .create'), isTrade && isThere);
}

Game.onPress('#marketplaceOffer .headerWrapper .green', () => Game.openDialog('/market/offers'));
Game.onPress('#createOfferForm .cancel', Game.closeDialog);
Game.onPress('#createOfferForm .selectResource', (button) => {
  // Exactly one button stays active in each picker, as offerSides reads the resource and its stock
  // from it.
  button.closest('.resourcePicker').querySelector('.active').classList.remove('active');
  button.classList.add('active');
  checkOffer();
});
Game.onPress('#createOfferForm .create', async (button) => {
  // A second press while the request runs would post the offer again.
  enable(button, false);
  const [give, want] = offerSides();
  const { done } = await Game.post('/market/offers', {
    giveResource: give.resource,
    giveAmount: give.amount,
    wantResource: want.resource,
    wantAmount: want.amount,
  });
  // The dialog stays open with its button closed until the next entry or choice has checkOffer
  // judge it anew.
  if (!done) return;
  await redraw();
  Game.closeDialog();
});
Game.onPress('#marketplaceOffer .withdraw', async (button) => {
  await Game.post('/market/withdraw', { offer: button.dataset.offer });
  redraw();
});

const CLAMPED_TO = 4000;
const desired = () => [...document.querySelectorAll('#npc input')];

function checkExchange() {
  const sum = desired().reduce((total, { value }) => total + numberIn(value), 0);
  // What is still to be handed out; it is negative when more is desired than there is.
  const remain = numberIn(document.querySelector('#sum').textContent) - sum;
  document.querySelector('#newsum').textContent = grouped(sum);
  document.querySelector('#remain').textContent = grouped(remain);
  const redeem = document.querySelector('#npc_market_button');
  // Only an exchange that uses up the sum exactly can be paid for. The payable mark counts by
  // being there, whatever its value.
  enable(redeem, remain === 0 && 'payable' in redeem.dataset);
}

Game.onPress('.npcMerchant button', () => Game.openDialog('/market/exchange'));
Game.onPress('#npc th a', (icon) => icon.classList.toggle('chosen'));
Game.onPress('#submitText button', () => {
  const chosen = [...document.querySelectorAll('#npc th a')].map((icon) => icon.classList.contains('chosen'));
  // With no icon chosen, all fields take a share.
  const takers = desired().filter((_, index) => chosen[index] || !chosen.includes(true));
  const others = desired().filter((input) => !takers.includes(input));
  const kept = others.reduce((total, { value }) => total + numberIn(value), 0);
  const rest = numberIn(document.querySelector('#sum').textContent) - kept;
  takers.forEach((input, index) => {
    // The first takers get one more until nothing is left over: a rest of 10 among 4 gives 3, 3, 2
    // and 2. The parts add up to the rest, so the remainder on show becomes 0.
    input.value = Math.floor(rest / takers.length) + (index < rest % takers.length ? 1 : 0);
  });
  checkExchange();
});
Game.onPress('#npc_market_button', async (button) => {
  enable(button, false);
  const original = [0, 1, 2, 3].map((i) => [`org${i}`, numberIn(document.querySelector(`#org${i}`).textContent)]);
  const wanted = desired().map(({ name, value }) => [name, value]);
  const { done } = await Game.post('/market/exchange', Object.fromEntries([...original, ...wanted]));
  if (!done) return;
  await redraw();
  Game.closeDialog();
});

/** Some worlds change what is typed. */
document.addEventListener('input', ({ target }) => {
  if (target.closest('#marketplaceSendResources')) checkSending();
  if (target.closest('#createOfferForm')) {
    const { form } = target.closest('#createOfferForm').dataset;
    // An empty field is left alone, or it would turn into 0 while someone is typing.
    if (form === 'groupedAmounts' && target.value) target.value = numberIn(target.value).toLocaleString('en');
    checkOffer();
  }
  if (target.closest('#npc')) {
    const isClamped = target.closest('.exchangeResources').dataset.amounts === 'clamped';
    // The value is changed before the check, so that the sums are those of what the field now
    // shows.
    if (isClamped && numberIn(target.value) > CLAMPED_TO) target.value = CLAMPED_TO;
    checkExchange();
  }
});
