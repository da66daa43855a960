/**
 * Hands over an answer's body chunk by chunk. Answers its length, or null as soon as it is longer than the limit: the
 * rest is then never fetched.
 */
export async function readBoundedBody(
  { body }: Response,
  limit: number,
  take: (chunk: Uint8Array, total: number) => unknown,
): Promise<number | null> {
  const reader = body?.getReader();
  let total = 0;
  try {
    for (let next = await reader?.read(); next?.value; next = await reader?.read()) {
      total += next.value.length;
      if (total > limit) return null;
      await take(next.value, total);
    }
    return total;
  } finally {
    await reader?.cancel().catch(() => {});
  }
}

/** The whole body, or null when it is, or says that it is, longer than the limit. */
export async function readBoundedBytes(response: Response, limit: number): Promise<Buffer | null> {
  const declared = response.headers.get('content-length')?.trim() ?? '';
  if (/^\d+$/.test(declared) && Number(declared) > limit) {
    await response.body?.cancel().catch(() => {});
    return null;
  }
  const chunks: Uint8Array[] = [];
  return (await readBoundedBody(response, limit, (chunk) => chunks.push(chunk))) === null
    ? null
    : Buffer.concat(chunks);
}
