import { isRecord } from './readers.ts';

const LONGEST_MESSAGE = 500;

/** An error that says by its code what went wrong. */
export class CodedError extends Error {
  override name = 'CodedError';
  readonly code: string;

  constructor(code: string, message: string, options?: ErrorOptions) {
    super(message, options);
    this.code = code;
  }
}

export function errorCode(error: unknown): string | null {
  return isRecord(error) && typeof error.code === 'string' ? error.code : null;
}

/** What an error says, short enough for a log line or a status field. */
export function safeErrorMessage(error: unknown): string | null {
  if (error === null || error === undefined) return null;
  const text = messageOf(error);
  return text.length > LONGEST_MESSAGE ? `${text.slice(0, LONGEST_MESSAGE)}…` : text;
}

function messageOf(error: unknown): string {
  try {
    return isRecord(error) && typeof error.message === 'string' ? error.message : String(error);
  } catch {
    return 'unknown error';
  }
}
