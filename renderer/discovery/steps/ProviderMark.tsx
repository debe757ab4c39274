/*
 * Draws the coloured mark of a sign-in provider as an inline image, or the caller's fallback for a
 * type without one.
 */
import type { ReactNode } from 'react';

/**
 * The paths are drawn in a square of 18 by 18 units. Within a mark each colour may occur once,
 * because it serves as the React key.
 */
const marks: Record<string, ReadonlyArray<readonly [colour: string, path: string]>> = {
  google_oauth2: [
    ['#4285F4', 'M17.6 9.2c0-.6-.1-1.2-.2-1.8H9v3.4h4.8a4.1 4.1 0 0 1-1.8 2.7v2.2h2.9a8.8 8.8 0 0 0 2.7-6.5z'],
    ['#34A853', 'M9 18c2.4 0 4.5-.8 6-2.2l-3-2.2a5.4 5.4 0 0 1-8-2.9H1v2.3A9 9 0 0 0 9 18z'],
    ['#FBBC05', 'M4 10.7a5.4 5.4 0 0 1 0-3.4V5H1a9 9 0 0 0 0 8z'],
    ['#EA4335', 'M9 3.6c1.3 0 2.5.5 3.4 1.3L15 2.3A9 9 0 0 0 1 5l3 2.3a5.4 5.4 0 0 1 5-3.7z'],
  ],
  entra_id: [
    ['#F25022', 'M0 0h8.5v8.5H0z'],
    ['#7FBA00', 'M9.5 0H18v8.5H9.5z'],
    ['#00A4EF', 'M0 9.5h8.5V18H0z'],
    ['#FFB900', 'M9.5 9.5H18V18H9.5z'],
  ],
};

export function ProviderMark({ type, fallback }: { type: string; fallback: ReactNode }) {
  // The type of `marks` hides that a lookup can fail: `saml` has no entry, gives undefined, and so
  // shows the fallback.
  const parts = marks[type];
  if (!parts) return fallback;
  return (
    <svg width="18" height="18" viewBox="0 0 18 18" aria-hidden="true">
      {parts.map(([colour, path]) => (
        <path key={colour} fill={colour} d={path} />
      ))}
    </svg>
  );
}
