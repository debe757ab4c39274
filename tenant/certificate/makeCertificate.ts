/*
 * Assembles an X.509 certificate from DER parts, signs it with the private key whose public half
 * it contains, and returns it as PEM.
 */
import { createPublicKey, type KeyObject, randomBytes, sign } from 'node:crypto';
import { DAY_MS } from '../../common/durations';
import { bits, der, integer, objectId, octets, sequence, setOf, tagged, text, time, yes } from './der';

const ecdsaWithSha256 = sequence(objectId('1.2.840.10045.4.3.2'));

/**
 * `yes` marks the extension as critical: a client that doesn't understand it must reject the
 * certificate.
 */
function extension(id: string, content: Uint8Array): Buffer {
  return sequence(objectId(id), yes, octets(content));
}

/** Creates a self-signed certificate for a P-256 key. It is valid for the given host names and for 127.0.0.1. */
export function makeCertificate(key: KeyObject, hostNames: string[], now = Date.now()): string {
  const name = sequence(setOf(sequence(objectId('2.5.4.3'), text('Stand-in tenant'))));
  const alternativeNames = sequence(
    ...hostNames.map((host) => der(0x82, Buffer.from(host))),
    der(0x87, Buffer.from([127, 0, 0, 1])),
  );
  // X.509 fixes the order of these fields. `name` appears twice, as issuer and as subject, because
  // the certificate is self-signed.
  const content = sequence(
    tagged(0, integer(Buffer.from([2]))),
    integer(randomBytes(12)),
    ecdsaWithSha256,
    name,
    sequence(time(new Date(now - DAY_MS)), time(new Date(now + 365 * DAY_MS))),
    name,
    createPublicKey(key).export({ type: 'spki', format: 'der' }),
    tagged(3, sequence(extension('2.5.29.19', sequence(yes)), extension('2.5.29.17', alternativeNames))),
  );
  // The signature covers exactly the encoded bytes of `content`, so they mustn't be encoded again
  // afterwards.
  const certificate = sequence(content, ecdsaWithSha256, bits(sign('sha256', content, key)));
  const lines = certificate.toString('base64').match(/.{1,64}/g) ?? [];
  return `-----BEGIN CERTIFICATE-----\n${lines.join('\n')}\n-----END CERTIFICATE-----\n`;
}
