/**
 * Plain data as text, with what JSON has no word for. A page's own scripts may have changed how values become text, so
 * every value is taken from its holder as it is.
 */
export function writePlainText(data: unknown): string {
  return JSON.stringify([data], function (this: Record<string, unknown>, key) {
    const value = this[key];
    const hasNoWord = value === undefined || (typeof value === 'number' && !Number.isFinite(value));
    return hasNoWord ? { $is: String(value) } : value;
  });
}

export function readPlainText(text: string): unknown {
  const restore = (value: unknown): unknown => {
    if (typeof value !== 'object' || value === null) return value;
    const members = value as Record<string, unknown>;
    if ('$is' in members) return members.$is === 'undefined' ? undefined : Number(members.$is);
    for (const key of Object.keys(members)) members[key] = restore(members[key]);
    return members;
  };
  const [data] = JSON.parse(text);
  return text.includes('{"$is":') ? restore(data) : data;
}
