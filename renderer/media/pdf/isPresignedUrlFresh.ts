const SIGNED_AT = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z$/;

/** True when the signed address of a file in storage stays valid for longer than `margin` milliseconds. */
export function isPresignedUrlFresh(address: string, now: number, margin = 60_000): boolean {
  const query = URL.parse(address)?.searchParams;
  const signedAt = SIGNED_AT.exec(query?.get('X-Amz-Date') ?? '');
  const seconds = Number(query?.get('X-Amz-Expires'));
  if (!signedAt || !Number.isFinite(seconds) || seconds <= 0) return false;
  const [year = 0, month = 1, ...rest] = signedAt.slice(1).map(Number);
  return now < Date.UTC(year, month - 1, ...rest) + seconds * 1000 - margin;
}
