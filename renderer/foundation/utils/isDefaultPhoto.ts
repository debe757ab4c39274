const AVATAR_SERVICE: string = import.meta.env.VITE_AVATAR_SERVICE_HOST || 'avatars.example';

/**
 * True when initials are shown instead of the photo: for a stock photo, because initials say more about the user, and
 * for any address that doesn't begin with https.
 */
export function isDefaultPhoto(address: unknown = ''): boolean {
  if (typeof address !== 'string' || !address.startsWith('https://')) return true;
  return ['ce/vurle/images', '/default/', AVATAR_SERVICE].some((mark) => address.includes(mark));
}
