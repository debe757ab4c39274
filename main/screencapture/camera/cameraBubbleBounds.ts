import { type Rectangle, type Size, screen } from 'electron';
import type { Area } from '../../../common/captureRecords';
import { clamp } from '../../../common/clamp';

export type BubbleVariant = 'bubble' | 'preview';

const BUBBLE_SIDE = 180;
const BUBBLE_MARGIN = 24;
const PREVIEW_SHARE = 0.4;
const PREVIEW_WIDTHS = { least: 480, most: 960 };
const PREVIEW_RATIO = 16 / 9;
/** Largest share of the area's width and height that the camera preview may cover. */
const LARGEST_SHARE = 0.8;

/**
 * Returns the bounds of the camera window: a bubble in the top right corner during a screen recording, or a preview in
 * the middle if only the camera is recorded.
 */
export function cameraBubbleBounds(area: Area | null, variant: BubbleVariant, reported?: Size): Rectangle {
  const within = area ?? screen.getPrimaryDisplay().workArea;
  return variant === 'bubble' ? cornerCircle(within) : middle(within, reported);
}

function cornerCircle({ x, y, width, height }: Area): Rectangle {
  const side = Math.min(BUBBLE_SIDE, width, height);
  const margin = (room: number) => Math.max(0, Math.min(BUBBLE_MARGIN, Math.floor((room - side) / 2)));
  return {
    x: Math.round(x + width - side - margin(width)),
    y: Math.round(y + margin(height)),
    width: Math.round(side),
    height: Math.round(side),
  };
}

export const isUsableSize = ({ width, height }: Size): boolean =>
  Number.isFinite(width) && Number.isFinite(height) && width > 0 && height > 0;

function usualSize(areaWidth: number): Size {
  const wanted = Math.round(areaWidth * PREVIEW_SHARE);
  const width = clamp(wanted, PREVIEW_WIDTHS.least, PREVIEW_WIDTHS.most);
  return { width, height: Math.round(width / PREVIEW_RATIO) };
}

function middle(area: Area, reported?: Size): Rectangle {
  const wanted = reported && isUsableSize(reported) ? reported : usualSize(area.width);
  const scale = Math.min(1, (LARGEST_SHARE * area.width) / wanted.width, (LARGEST_SHARE * area.height) / wanted.height);
  const width = Math.max(1, Math.round(wanted.width * scale));
  const height = Math.max(1, Math.round(wanted.height * scale));
  return {
    x: Math.round(area.x + (area.width - width) / 2),
    y: Math.round(area.y + (area.height - height) / 2),
    width,
    height,
  };
}
