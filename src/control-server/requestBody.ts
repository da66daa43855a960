import type { IncomingMessage } from 'node:http';
import { Refusal } from './refusal.ts';

export const MAX_COMMAND_BODY_BYTES = 1_024;

export function isJsonRequest({ headers }: IncomingMessage): boolean {
  return headers['content-type']?.toLowerCase().startsWith('application/json') ?? false;
}

/** The whole body as text. Keeps no more than the limit, and fails when the client goes away before its end. */
export async function readBodyWithLimit(request: IncomingMessage, limit: number): Promise<string> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of request.iterator({ destroyOnReturn: false })) {
    size += part.length;
    if (size > limit) {
      throw new Refusal(413, 'body-too-large', `Request bodies are limited to ${limit} bytes.`, {
        Connection: 'close',
      });
    }
    parts.push(part);
  }
  return Buffer.concat(parts).toString('utf8');
}

export function parseJsonBody(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal(400, 'malformed-json', 'Request body is not valid JSON.');
  }
}
