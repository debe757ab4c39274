import { readFileSync } from 'node:fs';
import tls from 'node:tls';

/** Functions that newer Node versions have, but the project's types don't. */
interface WithSystemStore {
  getCACertificates?(store: 'default' | 'system'): string[];
  setDefaultCACertificates?(certificates: string[]): void;
}

function readCertificates(path: string | undefined): string[] {
  try {
    return path ? [readFileSync(path, 'utf8')] : [];
  } catch {
    return [];
  }
}

let trusted: Pick<tls.ConnectionOptions, 'secureContext'> | null = null;

/**
 * Makes connections trust the system's certificate authorities, which can include the company's own. Node by itself
 * trusts only its built-in list. The system's list is read at the first connection, because this takes a moment.
 */
export function trustedAuthorities(): Pick<tls.ConnectionOptions, 'secureContext'> {
  if (trusted) return trusted;
  const { getCACertificates, setDefaultCACertificates } = tls as WithSystemStore;
  if (getCACertificates && setDefaultCACertificates) {
    trusted = {};
    try {
      setDefaultCACertificates([...getCACertificates('default'), ...getCACertificates('system')]);
    } catch {
      // If the system's certificate authorities can't be read, Node still trusts its built-in ones.
    }
  } else {
    const { SSL_CERT_FILE = '/etc/ssl/certs/ca-certificates.crt', NODE_EXTRA_CA_CERTS } = process.env;
    const ca = [...tls.rootCertificates, ...readCertificates(SSL_CERT_FILE), ...readCertificates(NODE_EXTRA_CA_CERTS)];
    trusted = { secureContext: tls.createSecureContext({ ca }) };
  }
  return trusted;
}
