/*
 * Builds answers as plain values and writes them to the connection in one place, so their making
 * stays apart from the sending.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { finished } from 'node:stream';

export type Answer = {
  status: number;
  headers: Readonly<Record<string, string>>;
  body: string | Buffer;
};

const LONGEST_FAREWELL_MS = 1_000;

export function jsonAnswer(status: number, value: unknown): Answer {
  return { status, headers: { 'Content-Type': 'application/json; charset=utf-8' }, body: JSON.stringify(value) };
}

/** Who is cut off while still sending never reads the answer: for a moment, what comes is thrown away. */
export function sendAnswer(request: IncomingMessage, response: ServerResponse, answer: Answer): void {
  const { status, headers, body } = answer;
  // The length counts bytes, not characters: "é" is one character but two bytes in UTF-8.
  response.writeHead(status, { ...headers, 'Content-Length': Buffer.byteLength(body) });
  response.write(body);
  // The body is already written; only the end waits, for the rest of the request or at most one
  // second.
  const patience = setTimeout(() => response.end(), LONGEST_FAREWELL_MS);
  // Also fires when the request fails or closes early, so the timer is cleared then too.
  finished(request.resume(), () => {
    clearTimeout(patience);
    response.end();
  });
}

/**
 * Must run before sendAnswer, as headers can no longer be set once writeHead has sent them.
 */
export function setSecurityHeaders(response: ServerResponse, contentSecurityPolicy: string): void {
  response.setHeader('Content-Security-Policy', contentSecurityPolicy);
  response.setHeader('X-Content-Type-Options', 'nosniff');
  response.setHeader('Referrer-Policy', 'no-referrer');
  response.setHeader('Cache-Control', 'no-store');
}
