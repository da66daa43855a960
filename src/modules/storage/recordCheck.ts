/** What is wrong with one field; the path leads to it, its last step is the field's own name. */
export type FieldError = { field: string; error: string; message: string };

/** A whole record that holds, in its canonical form, or everything that is wrong with it. */
export type RecordVerdict<S, E extends FieldError = FieldError> =
  { valid: true; value: S } | { valid: false; error: string; message: string; errors: E[] };

/** Reads a record field by field. What does not hold is noted and reads as the fallback, so all errors come at once. */
export type RecordCheck = {
  readonly errors: readonly FieldError[];
  refuse(path: string, error: string, message: string): void;
  boolean(path: string, raw: unknown, fallback: boolean): boolean;
  wholeNumber(path: string, raw: unknown, bounds: readonly [min: number, max: number], fallback: number): number;
  choice<T extends string>(path: string, raw: unknown, values: readonly T[], fallback: T): T;
  /** Notes the error on the second field when both hold and the first is above it. */
  order(paths: readonly [low: string, high: string], low: number, high: number, error: string): void;
};

export function createRecordCheck(): RecordCheck {
  const errors: FieldError[] = [];
  const refuse = (field: string, error: string, message: string) => void errors.push({ field, error, message });
  const holds = (path: string) => !errors.some(({ field }) => field === path);

  return {
    errors,
    refuse,
    boolean(path, raw, fallback) {
      if (typeof raw === 'boolean') return raw;
      refuse(path, `invalid-${nameOf(path)}`, `${nameOf(path)} must be true or false.`);
      return fallback;
    },
    wholeNumber(path, raw, [min, max], fallback) {
      if (typeof raw === 'number' && Number.isInteger(raw) && raw >= min && raw <= max) return raw;
      refuse(path, `invalid-${nameOf(path)}`, `${nameOf(path)} must be a whole number from ${min} to ${max}.`);
      return fallback;
    },
    choice(path, raw, values, fallback) {
      const value = values.find((known) => known === raw);
      if (value !== undefined) return value;
      refuse(path, `invalid-${nameOf(path)}`, `${nameOf(path)} must be exactly ${listChoices(values)}.`);
      return fallback;
    },
    order([lowPath, highPath], low, high, error) {
      if (low <= high || !holds(lowPath) || !holds(highPath)) return;
      refuse(highPath, error, `${nameOf(lowPath)} must not exceed ${nameOf(highPath)}.`);
    },
  };
}

export function recordVerdict<S, E extends FieldError>(errors: readonly E[], value: S): RecordVerdict<S, E> {
  const [first] = errors;
  if (!first) return { valid: true, value };
  const message = errors.map((entry) => `${entry.field}: ${entry.message}`).join(' ');
  return { valid: false, error: first.error, message, errors: [...errors] };
}

function nameOf(path: string): string {
  return path.slice(path.lastIndexOf('.') + 1);
}

function listChoices(values: readonly string[]): string {
  const quoted = values.map((value) => `'${value}'`);
  return `${quoted.slice(0, -1).join(', ')} or ${quoted.at(-1)}`;
}
