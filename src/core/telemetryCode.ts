import { asText } from '../utils/readers.ts';

/** The one vocabulary of error codes that health records and telemetry reports carry. */
const TELEMETRY_CODE_PATTERN = /^[A-Z][A-Z_]{0,63}$/;
const UNCLASSIFIED_CODE = 'UNCLASSIFIED';

const KEBAB_CODE = /^[a-z][a-z-]{0,63}$/;
/** A web address also has a colon, but its scheme is no code. */
const PREFIXED_TEXT = /^([a-z][a-z-]{0,63}):(?!\/\/)(.*)$/s;

export function isTelemetryCode(value: unknown): value is string {
  return typeof value === 'string' && TELEMETRY_CODE_PATTERN.test(value);
}

function kebabToTelemetryCode(value: unknown): string | null {
  return typeof value === 'string' && KEBAB_CODE.test(value) ? value.replaceAll('-', '_').toUpperCase() : null;
}

/** Of "prefix:rest" the rest when it is a code itself, else the prefix. */
function prefixedToTelemetryCode(value: unknown): string | null {
  const [, prefix, rest] = PREFIXED_TEXT.exec(asText(value) ?? '') ?? [];
  return isTelemetryCode(rest) ? rest : kebabToTelemetryCode(prefix);
}

/** The code of the first candidate that has one. */
export function toTelemetryCode(...candidates: unknown[]): string {
  for (const candidate of candidates) {
    const code = isTelemetryCode(candidate) ? candidate : prefixedToTelemetryCode(candidate);
    if (code) return code;
  }
  return UNCLASSIFIED_CODE;
}

/** Also takes a bare kebab code, as the lifecycle's error messages are. */
export function toRuntimeTelemetryCode(value: unknown): string {
  return kebabToTelemetryCode(value) ?? toTelemetryCode(value);
}
