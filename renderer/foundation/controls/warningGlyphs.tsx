/*
 * Draws one Lucide warning triangle in three fixed styles, whose colours come from CSS variables.
 */
import { TriangleAlert } from 'lucide-react';
import { Icon } from './Icon';

export const DangerTriangle = () => <Icon icon={TriangleAlert} color="var(--danger)" size={20} />;
export const LightTriangle = () => <Icon icon={TriangleAlert} color="var(--text-muted)" size={28} strokeWidth={1.5} />;
export const SolidTriangle = () => (
  <Icon icon={TriangleAlert} color="var(--surface-raised)" fill="var(--danger)" size={22} />
);
