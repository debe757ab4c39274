const AVATAR_SERVICE: string = import.meta.env.VITE_AVATAR_SERVICE_HOST || 'avatars.example';

/** A stock picture says less than the person's initials. */
export function isDefaultPhoto(address: unknown = ''): boolean {
  if (typeof address !== 'string' || !address.startsWith('https://')) return true;
  return ['ce/vurle/images', '/default/', AVATAR_SERVICE].some((mark) => address.includes(mark));
}
