/** How the latest planned send ended, also when none was tried. */
export type LastSendRecord = {
  at: string;
  code: string;
  mapId: number | null;
  x: number | null;
  y: number | null;
  /** Null when the send did not start. */
  outcome: string | null;
  reasonCode: string | null;
  blockers: string[];
};
