import type { Attachment } from '../server/chatAdapters/records';
import { tenantApiUrl } from './tenantApiUrl';

type Addresses = Partial<Pick<Attachment, 'apiDocumentPath' | 'streamUrl' | 'downloadUrl'>>;

/** Where a document can be read: at the tenant, and where it is stored. */
export function documentAddresses({ apiDocumentPath, streamUrl, downloadUrl }: Addresses): string[] {
  return [tenantApiUrl(apiDocumentPath), streamUrl || downloadUrl || ''].filter(Boolean);
}
