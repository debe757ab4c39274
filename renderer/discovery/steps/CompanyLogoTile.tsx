/*
 * Draws a square of letter and colour for a company and lays the logo over it once the image has
 * loaded. The letter stays in place underneath, so a missing, slow or broken logo needs no special
 * handling by the caller.
 */
import { type CSSProperties, useState } from 'react';
import { avatarColor, avatarInk } from '../../foundation/utils/initials';
import styles from './steps.module.css';

interface CompanyLogoTileProps {
  name: string;
  logoUrl?: string | null;
  /** Width and height in pixels. */
  size?: number;
}

/**
 * The image is in the page but hidden while it loads, because it has to be rendered for `onLoad`
 * to fire. `failed` is final for this instance; the `key` set by `CompanyLogoTile` gives a new
 * address a fresh start.
 */
function Logo({ address }: { address: string }) {
  const [state, setState] = useState<'loading' | 'there' | 'failed'>('loading');
  if (state === 'failed') return null;
  return (
    <img
      src={address}
      alt=""
      style={{ visibility: state === 'there' ? 'visible' : 'hidden' }}
      onLoad={() => setState('there')}
      onError={() => setState('failed')}
    />
  );
}

/** Shows the company's logo, or its first letter until the logo has loaded. */
export function CompanyLogoTile({ name, logoUrl, size = 40 }: CompanyLogoTileProps) {
  // Spreading splits by code point, so an emoji at the start is not cut in half. A blank name
  // gives `?`.
  const initial = [...name.trim()][0]?.toUpperCase() ?? '?';
  const colour = avatarColor(initial);
  // The letter grows with the tile: a size of 40 gives a font size of 18, and 52 gives 23.
  const look = {
    '--tile-size': `${size}px`,
    '--tile-colour': colour,
    color: avatarInk(colour),
    fontSize: Math.round(size * 0.45),
  };
  return (
    <span className={styles.tile} style={look as CSSProperties} aria-hidden="true">
      {initial}
      {logoUrl && <Logo key={logoUrl} address={logoUrl} />}
    </span>
  );
}
