/**
 * Draws the logo as an inline SVG, with white shapes on a blue gradient. The shapes have fixed
 * coordinates in the `viewBox`, so `size` scales them together. Screen readers skip the logo, so a
 * button that contains nothing else needs its own label.
 */
interface AppLogoMarkProps {
  size?: number;
  /** Must be unique in the page, because each logo refers to its own gradient by ID. */
  gradientId: string;
}

export function AppLogoMark({ size = 24, gradientId }: AppLogoMarkProps) {
  return (
    <svg width={size} height={size} viewBox="24 24 464 464" aria-hidden="true">
      <defs>
        <linearGradient id={gradientId} x1="0" y1="0" x2="1" y2="1">
          <stop offset="0" stopColor="#4c8dff" />
          <stop offset="1" stopColor="#3346d3" />
        </linearGradient>
      </defs>
      <rect x="24" y="24" width="464" height="464" rx="108" fill={`url(#${gradientId})`} />
      <g fill="none" stroke="#fff" strokeWidth="56" strokeLinecap="round">
        <circle cx="244" cy="292" r="88" />
        <path d="M332 132v248" />
      </g>
      <path d="M168 322l-24 74c-3 10 6 18 15 13l70-37z" fill="#fff" />
    </svg>
  );
}
