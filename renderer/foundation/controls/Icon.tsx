import type { LucideIcon, LucideProps } from 'lucide-react';
import { memo } from 'react';

interface IconProps extends LucideProps {
  icon: LucideIcon;
}

/** One glyph of the icon set, at the size that stands beside text. */
export const Icon = memo(({ icon: Glyph, className = '', size = 18, ...rest }: IconProps) => (
  <Glyph className={className} size={size} aria-hidden="true" {...rest} />
));
