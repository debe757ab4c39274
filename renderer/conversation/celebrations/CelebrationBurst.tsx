import type { CSSProperties } from 'react';
import type { CelebrationPiece } from './buildCelebrationPieces';
import './celebrations.css';
import type { CelebrationArea } from './celebrationArea';

interface CelebrationBurstProps {
  effect: string;
  pieces: readonly CelebrationPiece[];
  area: CelebrationArea;
}

const pieceStyle = ({ x, y, delay, duration, rotate, sway, size, color }: CelebrationPiece) =>
  ({
    '--x': `${x}%`,
    '--y': `${y}%`,
    '--d': `${delay}ms`,
    '--t': `${duration}ms`,
    '--r': `${rotate}deg`,
    '--sx': `${sway}px`,
    '--z': `${size}px`,
    ...(color ? { '--c': color } : {}),
  }) as CSSProperties;

/**
 * Plays one effect, for example confetti, over the conversation or the thread. Clicks go through it, and screen readers
 * ignore it.
 */
export function CelebrationBurst({ effect, pieces, area }: CelebrationBurstProps) {
  const place = {
    '--burst-left': `${area.left}px`,
    '--burst-top': `${area.top}px`,
    '--burst-width': `${area.width}px`,
    '--burst-height': `${area.height}px`,
  } as CSSProperties;
  return (
    <div
      className="celebration-burst"
      aria-hidden="true"
      data-testid="celebration-burst"
      data-effect={effect}
      style={place}
    >
      {pieces.map((piece, index) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a burst never change
          key={index}
          className={`celebration-${piece.motion}${piece.glyph ? ' celebration-glyph' : ''}`}
          style={pieceStyle(piece)}
        >
          {piece.glyph}
        </span>
      ))}
    </div>
  );
}
