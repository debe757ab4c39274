import type { LucideIcon, LucideProps } from 'lucide-react';

interface IconProps extends LucideProps {
  icon: LucideIcon;
}

/** One glyph of the icon set, at the size that stands beside text. */
export function Icon({ icon: Glyph, className = '', size = 18, ...rest }: IconProps) {
  return <Glyph className={className} size={size} aria-hidden="true" {...rest} />;
}
