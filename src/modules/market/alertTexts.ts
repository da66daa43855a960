import type { MarketOfferTemplate, MarketResource } from '../../config/market.ts';
import { RESOURCE_KEYS } from '../../utils/resources.ts';
import { escapeHtml } from '../notifications/alertTexts.ts';
import { PAGE_RESOURCE_NAMES } from './page/selectors.ts';
import type { ResourceSet } from './resourceSet.ts';

type Receiver = { receiverName: string | null; receiverId: string };

export type UnverifiedSend = Receiver & {
  donorName: string | null;
  donorId: string;
  resources: ResourceSet;
  code: string;
  arrivalAt: string | null;
};

export type UnverifiedOffer = Omit<MarketOfferTemplate, 'positions'> & {
  villageName: string | null;
  villageId: string;
  code: string;
};

export type Starvation = Receiver & { hoursLeft: number; netCrop: number | null };

const RESOURCE_LABELS: Record<MarketResource, string> = {
  lumber: 'деревина',
  clay: 'глина',
  iron: 'залізо',
  crop: 'зерно',
};

export function buildUnverifiedSendAlert(send: UnverifiedSend): string {
  const resources = RESOURCE_KEYS.map((key) => goods(PAGE_RESOURCE_NAMES[key], send.resources[key]));
  return alertText(
    '⚠️ <b>MARKET: відправку не підтверджено</b>',
    [
      `${label(send.donorName, send.donorId)} → ${label(send.receiverName, send.receiverId)}`,
      `Ресурси: ${resources.join(', ')}`,
      send.arrivalAt !== null && `Очікуване прибуття: ${escapeHtml(send.arrivalAt)}`,
      `Причина: ${escapeHtml(send.code || 'unknown')}`,
    ],
    'Нового рядка в «Вихідних доставках» не видно. Бот не повторює цю відправку; перевірте ринок вручну.',
  );
}

export function buildUnverifiedOfferAlert(offer: UnverifiedOffer): string {
  return alertText(
    '⚠️ <b>MARKET: пропозицію не підтверджено</b>',
    [
      `Село: ${label(offer.villageName, offer.villageId)}`,
      `Пропозиція: ${goods(offer.giveResource, offer.giveAmount)} → ${goods(offer.wantResource, offer.wantAmount)}`,
      `Причина: ${escapeHtml(offer.code || 'unknown')}`,
    ],
    'Нового рядка в «Мої пропозиції» не видно. Бот не повторює цю пропозицію, доки наступне читання вкладки не покаже реальну кількість; перевірте ринок вручну.',
  );
}

export function buildStarvationNoDonorAlert(hunger: Starvation): string {
  return alertText(
    '🌾 <b>MARKET: голод, немає донора</b>',
    factsOf(hunger),
    'Жодне власне село зараз не може надіслати зерно (ринок, торговці або резерв).',
  );
}

/** Where there may be donors, but nothing that they have sent comes in time. */
export function buildCropEndAlert({ code, ...hunger }: Starvation & { code: string | null }): string {
  return alertText(
    '🌾 <b>MARKET: голод, зерно не встигає</b>',
    [...factsOf(hunger), code !== null && `Причина: ${escapeHtml(code)}`],
    'Зерно закінчиться протягом години, і жодна доставка не прибуде вчасно; перевірте ринок вручну.',
  );
}

function factsOf({ receiverName, receiverId, hoursLeft, netCrop }: Starvation): (string | false)[] {
  return [
    `Село: ${label(receiverName, receiverId)}`,
    Number.isFinite(hoursLeft) && `Зерна вистачить приблизно на ${hoursLeft.toFixed(1)} год.`,
    netCrop !== null && `Чисте виробництво зерна: ${netCrop}/год.`,
  ];
}

function alertText(title: string, facts: readonly (string | false)[], closing: string): string {
  return [title, '', ...facts.filter(Boolean), '', closing].join('\n');
}

const label = (name: string | null, id: string) => escapeHtml(name || id || '?');

const goods = (resource: MarketResource, amount: number) => `${RESOURCE_LABELS[resource]} ${amount}`;
