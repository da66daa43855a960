/** A look-up service of the tests' own, with a certificate that nobody else trusts. */
import { createServer, type Server } from 'node:tls';

export const CERTIFICATE = `-----BEGIN CERTIFICATE-----
MIIBbTCCAROgAwIBAgIBATAKBggqhkjOPQQDAjAZMRcwFQYDVQQDDA5sb29rdXAu
ZXhhbXBsZTAgFw0yMDAxMDEwMDAwMDBaGA8yMTIwMDEwMTAwMDAwMFowGTEXMBUG
A1UEAwwObG9va3VwLmV4YW1wbGUwWTATBgcqhkjOPQIBBggqhkjOPQMBBwNCAASm
ArSwmYenZSccY6SbhqWlDxSPlHlO4jN4L2ueMDA6iTAHacvMVI0pft0Ms64SNYNi
4zRqeq71d4WYunHBEWEro0owSDAZBgNVHREEEjAQgg5sb29rdXAuZXhhbXBsZTAM
BgNVHRMEBTADAQH/MB0GA1UdDgQWBBSjbH3SzrGPAwR1lgxoKdurTj4sDDAKBggq
hkjOPQQDAgNIADBFAiEAxQfRshhMBB5Q3OlRYCgkHhxYR8kNYm1VgDKJ84w8PS0C
IAnK9FQI6h9L5ZlPElfZIcpkTIsyOyrLmyPUHX+jC/lg
-----END CERTIFICATE-----`;

const KEY = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQg8kchudHrPIr2jc38
ysf9aV2O+vRLiFDNFprbPLg/B4OhRANCAASmArSwmYenZSccY6SbhqWlDxSPlHlO
4jN4L2ueMDA6iTAHacvMVI0pft0Ms64SNYNi4zRqeq71d4WYunHBEWEr
-----END PRIVATE KEY-----`;

/** Answers every request with the same HTTP answer, whole or not. */
export function createLookupServer(answer: string): Server {
  return createServer({ cert: CERTIFICATE, key: KEY }, (socket) => {
    socket.on('error', () => {});
    socket.once('data', () => socket.write(answer));
  });
}
