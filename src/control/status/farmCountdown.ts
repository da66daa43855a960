/** What the farm's countdown runs towards; nothing while the farm is off. */
export type FarmCountdown = { enabled: boolean; nextRunAt: number | null };

export function resolveFarmCountdownPayload({
  isFarmEnabled,
  scheduledNextRunAt,
}: {
  isFarmEnabled: boolean;
  scheduledNextRunAt: number | null;
}): FarmCountdown {
  return { enabled: isFarmEnabled, nextRunAt: isFarmEnabled ? scheduledNextRunAt : null };
}
