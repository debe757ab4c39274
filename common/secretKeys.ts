/** Names under which sessions and keys travel in addresses and records. */
export const secretKeys = [
  'request_token',
  '_morel_session_id',
  'morel_session_id',
  'session_id',
  'sessionid',
  'access_token',
  'refresh_token',
  'refreshtoken',
  'id_token',
  'auth_token',
  'token',
  'api_key',
  'apikey',
  'x-amz-security-token',
  'x-amz-signature',
] as const;
