/*
 * Renders a Lucide icon that screen readers skip. Other props are spread last, so a caller can
 * override `aria-hidden`.
 */
import type { LucideIcon, LucideProps } from 'lucide-react';
import { memo } from 'react';

interface IconProps extends LucideProps {
  icon: LucideIcon;
}

export const Icon = memo(({ icon: Glyph, className = '', size = 18, ...rest }: IconProps) => (
  <Glyph className={className} size={size} aria-hidden="true" {...rest} />
));
