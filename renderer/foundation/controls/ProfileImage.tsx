/*
 * Draws a round-trip from photo address to picture: an effect requests the photo until the caller
 * passes a cached image, and initials or an icon fill the place meanwhile. The address without its
 * session parameter gives the cache key, so the request, the pinned key and the caller's lookup
 * agree. If the cached image can't be displayed, the component remembers that photo and falls back
 * to the drawn version.
 */
import { type LucideIcon, Sparkles } from 'lucide-react';
import { useEffect, useState } from 'react';
import { blobKeyOf, withSessionParam } from '../addresses';
import { requestImage } from '../database/requestImage';
import { isTenantUrl } from '../isTenantUrl';
import { log } from '../log/log';
import { usePinnedMediaKey } from '../mediaCachePins';
import { avatarColor, avatarInk, getInitials } from '../utils/initials';
import { isDefaultPhoto } from '../utils/isDefaultPhoto';
import styles from './controls.module.css';
import { Icon } from './Icon';

export interface ProfileImageProps {
  name: string | null | undefined;
  photo?: string | null;
  /** Width and height in pixels. */
  svgSize?: number;
  /** True to draw initials even if there is a photo. */
  defaultImage?: boolean;
  /** An icon instead of the initials, for example for the assistant. */
  iconProps?: { class?: string; background?: string; color?: string };
  isCurrentUser?: boolean;
  sessionId?: string | null;
  domain?: string;
  /**
   * Empty until the photo is cached. While it is empty, a wanted photo is requested after each
   * render.
   */
  cachedImage?: string | null;
}

/** Icons that are shown instead of initials, keyed by the server's names for them. */
const icons: Record<string, LucideIcon> = { 'fa-sparkles': Sparkles };

/**
 * Only addresses that `isTenantUrl` accepts get the session parameter, so the session ID isn't
 * added to the address of a photo elsewhere. The key comes from the plain `photo`, so it stays the
 * same when the session changes.
 */
function requestPhoto(photo: string, { sessionId, domain, isCurrentUser }: ProfileImageProps): () => void {
  const sameOrigin = isTenantUrl(photo, domain);
  return requestImage({
    url: sameOrigin ? withSessionParam(photo, sessionId ?? '') : photo,
    sessionId,
    sameOrigin,
    key: blobKeyOf(photo),
    type: 'profile',
    ...(isCurrentUser ? { priority: true } : {}),
  });
}

/**
 * The colour depends on the initials alone, so two names with the same initials look alike. If a
 * name gives no initials, a circle and a curve draw a head and shoulders instead.
 */
function DrawnImage({ name, size }: { name: string; size: number }) {
  const initials = getInitials(name);
  const colour = avatarColor(initials);
  return (
    <svg width={size} height={size} viewBox="0 0 100 100" aria-hidden="true" style={{ fill: avatarInk(colour) }}>
      <rect width="100" height="100" fill={colour} />
      {initials ? (
        <text x="50" y="50" dy="0.36em" textAnchor="middle" fontSize="44" fontWeight="500">
          {initials}
        </text>
      ) : (
        <g>
          <circle cx="50" cy="38" r="17" />
          <path d="M22 84C22 60 78 60 78 84Z" />
        </g>
      )}
    </svg>
  );
}

/** The picture of a user or room. Shows initials until the photo is cached. */
export function ProfileImage(props: ProfileImageProps) {
  const { name, photo, svgSize = 32, defaultImage = false, iconProps, cachedImage } = props;
  // Holds the address rather than a flag, so a new photo gets its own attempt without a reset.
  const [failedPhoto, setFailedPhoto] = useState<string | null>(null);
  const hasPhoto = !defaultImage && Boolean(photo) && !isDefaultPhoto(photo);
  usePinnedMediaKey(photo ? blobKeyOf(photo) : null);

  const isWanted = hasPhoto && !cachedImage;
  // Has no dependency list, so it runs after every render. The function that `requestPhoto`
  // returns is the cleanup, which React calls before the next run and on unmount.
  useEffect(() => {
    if (isWanted) return requestPhoto(photo as string, props);
  });

  // Must stay below the hooks, because React needs the same hooks in each render, with or without
  // a name.
  if (!name) return null;
  const shown = hasPhoto && failedPhoto !== photo ? cachedImage : null;
  const side = { '--avatar-size': `${svgSize}px` } as React.CSSProperties;
  // Looks up the last class only: "fa fa-sparkles" gives "fa-sparkles". Without a class, the key
  // is empty and no icon is found, so initials are drawn.
  const icon = icons[iconProps?.class?.split(' ').at(-1) ?? ''];
  if (!shown && icon) {
    const colour = iconProps?.background ?? avatarColor(getInitials(name));
    const tint = {
      ...side,
      '--avatar-bg': colour,
      '--avatar-fg': iconProps?.color ?? avatarInk(colour),
    } as React.CSSProperties;
    return (
      <span className={`${styles.avatar} ${styles.tinted}`} style={tint} data-photo={photo ?? undefined}>
        <Icon icon={icon} size={svgSize / 2} />
      </span>
    );
  }
  const onError = () => {
    log.error('[ProfileImage] error with name:', name);
    setFailedPhoto(photo ?? null);
  };
  return (
    <span className={styles.avatar} style={side} data-photo={photo ?? undefined}>
      {shown ? (
        <img src={shown} alt="" draggable={false} onError={onError} />
      ) : (
        <DrawnImage name={name} size={svgSize} />
      )}
    </span>
  );
}
