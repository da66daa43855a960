/** One row of a list: made once, drawn again whenever its item may have changed. */
export type Row<Item> = { element: HTMLElement; draw(item: Item): void };

export type RowsOptions<Item> = {
  /** Without it, a row belongs to its place in the list. */
  keyOf?(item: Item, index: number): unknown;
  createRow(item: Item): Row<Item>;
};

/**
 * Keeps an element's children in step with a list. Rows stay as long as their item does, so focus, scrolling and
 * whatever is open inside them survive; only what was added, removed or moved is touched.
 */
export function createRows<Item>(
  container: Element,
  { keyOf = (_, index) => index, createRow }: RowsOptions<Item>,
): (items: readonly Item[]) => void {
  let rows = new Map<unknown, Row<Item>>();

  return (items) => {
    const kept = new Map<unknown, Row<Item>>();
    const shown = items.map((item, index) => {
      const key = keyOf(item, index);
      const row = kept.get(key) ?? rows.get(key) ?? createRow(item);
      kept.set(key, row);
      return { item, row };
    });
    for (const [key, { element }] of rows) if (!kept.has(key)) element.remove();
    rows = kept;

    let next = container.firstElementChild;
    for (const { item, row } of shown) {
      row.draw(item);
      if (row.element === next) next = next.nextElementSibling;
      else container.insertBefore(row.element, next);
    }
  };
}
