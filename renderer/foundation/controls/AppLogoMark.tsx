interface AppLogoMarkProps {
  size?: number;
  /** Two marks on one page need two gradients. */
  gradientId: string;
}

/** The application's own mark. */
export function AppLogoMark({ size = 24, gradientId }: AppLogoMarkProps) {
  return (
    <svg width={size} height={size} viewBox="0 0 48 48" aria-hidden="true">
      <defs>
        <linearGradient id={gradientId} x1="0" y1="0" x2="1" y2="1">
          <stop offset="0" stopColor="#2f9bff" />
          <stop offset="1" stopColor="#1466c8" />
        </linearGradient>
      </defs>
      <rect width="48" height="48" rx="12" fill={`url(#${gradientId})`} />
      <path d="M13 15h22a4 4 0 0 1 4 4v9a4 4 0 0 1-4 4H24l-8 6v-6h-3a4 4 0 0 1-4-4v-9a4 4 0 0 1 4-4z" fill="#fff" />
      <circle cx="18" cy="23.500" r="2.200" fill="#1466c8" />
      <circle cx="24" cy="23.500" r="2.200" fill="#1466c8" />
      <circle cx="30" cy="23.500" r="2.200" fill="#1466c8" />
    </svg>
  );
}
