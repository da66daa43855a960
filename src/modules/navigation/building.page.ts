export type QuickLinkKind = { gid: string; tooltipType: string };

/** What the sidebar says of a building that no ready quick link leads to. */
export type SidebarLinks = 'present' | 'absent' | 'none' | 'unreadable';

export function classifySidebarLinks(boxes: Element[], { gid, tooltipType }: QuickLinkKind): SidebarLinks {
  const [box] = boxes;
  if (!box || boxes.length > 1) return 'unreadable';
  const links = [...box.querySelectorAll(`a[data-load-tooltip-data*="${tooltipType}"]`)];
  if (links.length === 0) return box.querySelector(`a[href*="gid=${gid}"]`) ? 'present' : 'none';
  const isOfMissingBuilding = (link: Element) =>
    link.classList.contains('disabled') && link.getAttribute('href') === '#' && !link.hasAttribute('data-load-tooltip');
  return links.every(isOfMissingBuilding) ? 'absent' : 'present';
}

/** The slots of the village centre on which the building stands; null when they can't be told. */
export function readVillageCentreSlotIds(slots: Element[], gid: string): string[] | null {
  const ids = slots
    .filter((slot) => slot.getAttribute('data-gid') === gid)
    .map((slot) => slot.getAttribute('data-aid') ?? '');
  return slots.length > 0 && ids.every((id) => /^\d+$/.test(id)) ? [...new Set(ids)] : null;
}
