const AVATAR_SERVICE: string = import.meta.env.VITE_AVATAR_SERVICE_HOST || 'avatars.example';

/**
 * True for a stock photo, and for any address that doesn't begin with https. Initials are shown instead, because they
 * say more about the user.
 */
export function isDefaultPhoto(address: unknown = ''): boolean {
  if (typeof address !== 'string' || !address.startsWith('https://')) return true;
  return ['ce/vurle/images', '/default/', AVATAR_SERVICE].some((mark) => address.includes(mark));
}
