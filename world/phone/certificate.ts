/*
 * Builds a self-signed certificate by hand as nested DER elements and returns it with its private
 * key, both as PEM text. Each element comes from der, so inner parts are encoded before the outer
 * ones that need their length.
 */
import { generateKeyPairSync, sign, X509Certificate } from 'node:crypto';

const INTEGER = 0x02;
const BITS = 0x03;
const TEXT = 0x0c;
const TIME = 0x17;
const SEQUENCE = 0x30;
const SET = 0x31;
const VERSION = 0xa0;
const ECDSA_WITH_SHA256 = Buffer.from('300a06082a8648ce3d040302', 'hex');
const COMMON_NAME = Buffer.from('0603550403', 'hex');

/** A certificate that nobody vouches for, made anew each time: only the phone's own browser is told to take it. */
export function createCertificate(host: string): { cert: string; key: string } {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const name = der(SEQUENCE, der(SET, der(SEQUENCE, COMMON_NAME, der(TEXT, Buffer.from(host)))));
  const content = der(
    SEQUENCE,
    der(VERSION, der(INTEGER, Buffer.of(2))),
    der(INTEGER, Buffer.of(1)),
    ECDSA_WITH_SHA256,
    name,
    der(SEQUENCE, der(TIME, Buffer.from('200101000000Z')), der(TIME, Buffer.from('491231000000Z'))),
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
  );
  // The signature covers exactly the bytes of content, so the same buffer must go into the
  // certificate. The leading 0 says that the bit string has no unused bits.
  const signature = der(BITS, Buffer.of(0), sign('sha256', content, privateKey));
  return {
    cert: String(new X509Certificate(der(SEQUENCE, content, ECDSA_WITH_SHA256, signature))),
    key: String(privateKey.export({ type: 'pkcs8', format: 'pem' })),
  };
}

function der(tag: number, ...parts: Buffer[]): Buffer {
  const content = Buffer.concat(parts);
  const { length } = content;
  // Lengths below 128 take one byte; 300 becomes 82 01 2c. Two length bytes reach up to 65535.
  const size = length < 0x80 ? [length] : length < 0x100 ? [0x81, length] : [0x82, length >> 8, length & 0xff];
  return Buffer.concat([Buffer.of(tag, ...size), content]);
}
