import type { Attachment } from '../server/chatAdapters/records';
import { tenantApiUrl } from './tenantApiUrl';

type Addresses = Partial<Pick<Attachment, 'apiDocumentPath' | 'streamUrl' | 'downloadUrl'>>;

/** Returns the addresses of a document in the order to try them: the company's server, then file storage. */
export function documentAddresses({ apiDocumentPath, streamUrl, downloadUrl }: Addresses): string[] {
  return [tenantApiUrl(apiDocumentPath), streamUrl || downloadUrl || ''].filter(Boolean);
}
