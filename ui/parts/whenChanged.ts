import { getLanguage } from '../i18n/translate.ts';

/** For what is dear to draw and shows nothing but its model: drawn again only for another model or language. */
export function whenChanged<Model>(draw: (model: Model) => void): (model: Model) => void {
  let drawn = '';

  return (model) => {
    const wanted = JSON.stringify([getLanguage(), model]);
    if (wanted === drawn) return;
    draw(model);
    drawn = wanted;
  };
}
