import type { ScreenSourceInfo } from '../../../common/captureRecords';
import { hasArea, type Size } from '../captureSizes';
import { desktopConstraints } from '../engine/desktopStream';

interface ScreenWish {
  /** The display on which the user drew an area. */
  regionDisplayId?: string;
  displayId?: string;
  sourceId?: string;
}

/** Returns the source ID of the requested screen, or of the best alternative. Empty if there is no screen. */
export function pickScreenSource(screens: readonly ScreenSourceInfo[], wish: ScreenWish): string {
  const onDisplay = (displayId?: string) => displayId && screens.find((screen) => screen.displayId === displayId);
  const picked =
    onDisplay(wish.regionDisplayId) ||
    onDisplay(wish.displayId) ||
    screens.find(({ id }) => id === wish.sourceId) ||
    screens.find(({ primary }) => primary) ||
    screens[0];
  return picked?.id ?? '';
}

const LARGEST: Size = { width: 7680, height: 4320 };

export function windowCaptureConstraints(sourceId: string, maxSize?: Partial<Size>): MediaStreamConstraints {
  const { width, height } = hasArea(maxSize) ? maxSize : LARGEST;
  return desktopConstraints(sourceId, { maxWidth: Math.round(width), maxHeight: Math.round(height) });
}

/** Returns the greatest width and height of all screens. Undefined if no screen reports its size. */
export function largestScreenSize(screens: readonly ScreenSourceInfo[]): Size | undefined {
  const sizes = screens.filter((screen) => hasArea(screen)) as unknown as Size[];
  if (!sizes.length) return undefined;
  return {
    width: Math.max(...sizes.map(({ width }) => width)),
    height: Math.max(...sizes.map(({ height }) => height)),
  };
}

function comparePositions({ position: a }: ScreenSourceInfo, { position: b }: ScreenSourceInfo): number {
  if (!a || !b) return Number(!a) - Number(!b);
  return a.x - b.x || a.y - b.y;
}

type Format = (key: string, values: Record<string, string>) => string;

/** Returns the names of the displays, numbered from left to right. */
export function labelDisplays(screens: readonly ScreenSourceInfo[], format: Format): { id: string; label: string }[] {
  return [...screens].sort(comparePositions).map(({ displayId, label, primary }, index) => {
    const name = label?.trim();
    const n = String(index + 1);
    const display = name ? format('recorder_display_named', { n, name }) : format('recorder_display_numbered', { n });
    return { id: displayId, label: primary ? format('recorder_display_main', { display }) : display };
  });
}
