import { currentDomain } from '../foundation/addresses';
import { urlScheme } from '../foundation/identity/appIdentity';
import { buildQuery } from '../server/chatService/serviceAnswers';
import { REQUEST_TIMEOUT_MS } from '../server/transactions';
import { HttpFailure, sendHttp } from '../server/transport/sendHttp';

interface PhotoUpload {
  file: File;
  person: { id: string | number; name: string };
  sessionId: string;
  /** Path of the company's document server. */
  namespace?: string;
}

interface PhotoResponse {
  IMG_URL?: string;
  error?: unknown;
  errorMsg?: string;
}

/**
 * Reads the response to a photo upload. Anything other than JSON counts as an error, for example the error page of a
 * gateway.
 */
const toPhotoResponse = (data: unknown): PhotoResponse => (typeof data === 'object' && data ? data : { error: true });

const refusal = ({ error, errorMsg }: PhotoResponse) =>
  new Error(errorMsg || (typeof error === 'string' && error) || 'something_went_wrong');

/**
 * Uploads the photo. Returns its address, or null if the server doesn't send one. Rejects with an error message for the
 * user.
 */
export async function uploadProfilePhoto({ file, person, sessionId, namespace }: PhotoUpload): Promise<string | null> {
  const query = buildQuery({
    morel_id: person.id,
    user_name: person.name,
    _morel_session_id: sessionId,
    get_response: 'true',
    upload_type: 'UUP',
  });
  const body = new FormData();
  body.set('file', file);
  const request = {
    method: 'POST',
    address: `${urlScheme}://${currentDomain()}${namespace ? `/${namespace}` : ''}/fileupload${query}`,
    headers: { _morel_session_id: sessionId },
    body,
    timeoutMs: REQUEST_TIMEOUT_MS,
  } as const;
  const { data } = await sendHttp(request).catch((failure) => {
    // If the server didn't respond, the error text comes from the browser and isn't translated. A general message is
    // shown instead.
    throw refusal(failure instanceof HttpFailure ? toPhotoResponse(failure.response.data) : {});
  });
  const response = toPhotoResponse(data);
  if (response.error) throw refusal(response);
  return response.IMG_URL || null;
}
