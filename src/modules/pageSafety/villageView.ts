/** Only these pages may be reloaded: any other, and any with a query, could do something in the game a second time. */
export function isPlainVillageView(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { pathname, search } = new URL(url);
  return (pathname === '/dorf1.php' || pathname === '/dorf2.php') && search === '';
}
