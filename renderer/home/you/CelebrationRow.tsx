import type { Celebration } from '../homeSchemas';

export function CelebrationRow(_props: { celebration: Celebration; onMessage?: (userId: number) => void }) {
  return null;
}
