import type { LucideIcon, LucideProps } from 'lucide-react';
import { memo } from 'react';

interface IconProps extends LucideProps {
  icon: LucideIcon;
}

/** An icon in the size that fits beside text. */
export const Icon = memo(({ icon: Glyph, className = '', size = 18, ...rest }: IconProps) => (
  <Glyph className={className} size={size} aria-hidden="true" {...rest} />
));
