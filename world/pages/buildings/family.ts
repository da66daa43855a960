/*
 * Maps the gid of a slot to the handler of its page: 0, an empty slot, to the choice of buildings,
 * five gids to training, and `any` to a page with the upgrade block alone.
 */
import { html } from '../../html.ts';
import type { BuildingHandler, PageFamily } from '../../visit.ts';
import { buildingPage } from './buildingPage.ts';
import { choicePage } from './choicePage.ts';
import { trainingPage } from './trainingPage.ts';
import { upgradeBlock } from './upgradeBlock.ts';

/**
 * The block can be null while `content` has to be Html, hence the wrapping.
 */
const ownPage: BuildingHandler = (visit, slot) =>
  buildingPage(visit, slot, { content: html`${upgradeBlock(visit, slot)}` });

export const buildingPages: PageFamily = {
  buildings: {
    0: choicePage,
    19: trainingPage,
    20: trainingPage,
    21: trainingPage,
    29: trainingPage,
    30: trainingPage,
    any: ownPage,
  },
};
