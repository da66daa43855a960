/** The form in which building names are compared: single blanks, lower case. */
export function normalizeBuildingName(name: unknown): string {
  return typeof name === 'string' ? name.replace(/\s+/g, ' ').trim().toLowerCase() : '';
}
