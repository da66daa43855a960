type Villages = readonly { id: string; name: string }[];

/** What the owner calls a village; its id while it has no name. */
export function dashboardVillageName(villages: Villages, villageId: string): string {
  return villages.find(({ id }) => id === villageId)?.name.trim() || villageId;
}
