import { readFileSync } from 'node:fs';
import tls from 'node:tls';

/** Newer versions of Node than the one that this project is typed for. */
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
 * Has connections trust whom the machine trusts, as pages do: a company may vouch for its servers itself. Node alone knows
 * only the authorities that it brings with it. Reading them takes a moment, so it waits for the first connection.
 */
export function trustedAuthorities(): Pick<tls.ConnectionOptions, 'secureContext'> {
  if (trusted) return trusted;
  const { getCACertificates, setDefaultCACertificates } = tls as WithSystemStore;
  if (getCACertificates && setDefaultCACertificates) {
    trusted = {};
    try {
      setDefaultCACertificates([...getCACertificates('default'), ...getCACertificates('system')]);
    } catch {
      // Those that Node brings with it are trusted anyway.
    }
  } else {
    const { SSL_CERT_FILE = '/etc/ssl/certs/ca-certificates.crt', NODE_EXTRA_CA_CERTS } = process.env;
    const ca = [...tls.rootCertificates, ...readCertificates(SSL_CERT_FILE), ...readCertificates(NODE_EXTRA_CA_CERTS)];
    trusted = { secureContext: tls.createSecureContext({ ca }) };
  }
  return trusted;
}
