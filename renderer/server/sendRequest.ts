import { type RequestOptions, transactions } from './transactions';

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/**
 * Sends a request with the given method. Only POST and PUT can send a form (`FormData`). GET and DELETE have no body.
 */
export function sendRequest(
  token: string | null | undefined,
  method: Method | Lowercase<Method>,
  path: string,
  { body = {}, cancel, rawAnswer, headers, ...read }: RequestOptions = {},
): Promise<unknown> {
  const form = body instanceof FormData ? body : null;
  switch (method.toUpperCase() as Method) {
    case 'GET':
      return transactions.getRequest(path, token, cancel, read);
    case 'POST':
      if (form) return transactions.postMultipartRequest(path, form, token, cancel, rawAnswer, headers);
      return transactions.postRequest(path, body, token, cancel, rawAnswer, headers);
    case 'PUT':
      return form ? transactions.putMultipartRequest(path, form, token) : transactions.putRequest(path, body, token);
    case 'PATCH':
      return transactions.patchRequest(path, body, token, headers);
    case 'DELETE':
      return transactions.deleteRequest(path, token);
  }
}
