/** What a resource field's link says of the field. */
export type ResourceFieldIdentity = {
  dataAid: string | null;
  dataGid: string | null;
  href: string;
  classGid: number | null;
  classLevel: number | null;
};

/**
 * This goes to page.evaluate and runs inside the page, so it can use nothing from module scope;
 * that is why classNumber sits within it.
 */
export function resourceFieldInPage(selector: string): ResourceFieldIdentity | null {
  const link = document.querySelector(selector);
  if (!link) return null;
  const classNumber = (name: string) => {
    // With the name gid, the class gid3 gives 3, while gid and gid3b are passed over.
    const token = [...link.classList].find((each) => each.startsWith(name) && /^\d+$/.test(each.slice(name.length)));
    return token ? Number(token.slice(name.length)) : null;
  };
  return {
    dataAid: link.getAttribute('data-aid'),
    dataGid: link.getAttribute('data-gid'),
    href: link.getAttribute('href') ?? '',
    classGid: classNumber('gid'),
    classLevel: classNumber('level'),
  };
}
