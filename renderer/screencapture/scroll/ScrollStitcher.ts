import { analyseFrame, BANDS, type Frame, type FrameAnalysis } from './analyseFrame';
import { estimateOffset, type Motion } from './estimateOffset';
import { type Column, chooseSeam, faultPrefix, seamFaults, syntheticPrefix } from './seams';
import { emptyStaticMap, type StaticMap, updateStaticMap } from './updateStaticMap';

/** Rows of the current frame that must be copied into the image. */
export interface PaintStrip {
  x: number;
  width: number;
  fromRow: number;
  /** The first row that is no longer copied. */
  toRow: number;
  /** Row in the image to which `fromRow` is copied. */
  at: number;
}

export interface StitchResult {
  /**
   * `too-fast`: the user has scrolled too fast for the frames to be combined, and should scroll back. `full`: the image
   * has reached its maximum height.
   */
  kind: 'moved' | 'still' | 'too-fast' | 'full';
  paint: PaintStrip[];
}

interface FrameRecord {
  frame: FrameAnalysis;
  /** Row of the tall image at which this frame begins. */
  at: number;
  paint: PaintStrip[];
  /**
   * How badly each row of the frame matches the tall image. The first array is for the content, the second for the
   * scroll bar. Empty for the first frame.
   */
  faults: Float32Array[];
}

interface StitcherOptions {
  maxHeight: number;
  scrollBarWidth?: number;
}

const result = (kind: StitchResult['kind'], paint: PaintStrip[] = []): StitchResult => ({ kind, paint });

/**
 * Combines the frames of a scrolled area into one tall image. Doesn't draw anything itself, but returns which strips of
 * a frame to copy.
 */
export class ScrollStitcher {
  readonly #maxHeight: number;
  readonly #scrollBarWidth: number;
  #height = 0;
  #latest: FrameRecord | null = null;
  #lastPainted: FrameRecord | null = null;
  /**
   * The last frames that were drawn into the image, oldest first. Each new frame is compared with the oldest, to find
   * the row at which it joins the image.
   */
  #recent: FrameRecord[] = [];
  #motion: Motion | null = null;
  #map: StaticMap = emptyStaticMap(0);

  constructor({ maxHeight, scrollBarWidth = 16 }: StitcherOptions) {
    this.#maxHeight = Math.max(1, Math.floor(maxHeight));
    this.#scrollBarWidth = Math.round(scrollBarWidth);
  }

  height(): number {
    return this.#height;
  }

  add(pixels: Frame, { last = false } = {}): StitchResult {
    const latest = this.#latest;
    if (latest && (pixels.width !== latest.frame.width || pixels.height !== latest.frame.height)) {
      return result('too-fast');
    }
    const frame = analyseFrame(pixels);
    if (!latest || !this.#lastPainted) return this.#begin(frame);
    if (this.#isFull) return result('full');

    let reference = latest;
    let offset = estimateOffset(latest.frame, frame, this.#motion, this.#map);
    if (offset === 'lost' && this.#lastPainted !== latest) {
      reference = this.#lastPainted;
      offset = estimateOffset(reference.frame, frame, null, this.#map);
    }
    if (offset === 'lost') {
      this.#motion = null;
      return result('too-fast');
    }
    const moved = offset === 'still' ? 0 : offset;
    const speed = this.#motion && reference === latest ? moved - this.#motion.travelled : 0;
    const leastMove = last ? 1 : Math.max(2, Math.round(0.02 * frame.height));
    if (offset === 'still' || (reference === latest && Math.abs(moved) < leastMove)) {
      if (this.#motion) this.#motion = { travelled: moved, speed };
      // Copies the last strips again from this frame, because the image must show what the user saw at the end.
      return result('still', last && latest === this.#lastPainted ? latest.paint : []);
    }
    updateStaticMap(this.#map, reference.frame, frame, moved);
    this.#motion = { travelled: 0, speed };
    return this.#accept({ frame, at: reference.at + moved, paint: [], faults: [] });
  }

  get #isFull(): boolean {
    return this.#height >= this.#maxHeight;
  }

  #begin(frame: FrameAnalysis): StitchResult {
    this.#height = Math.min(frame.height, this.#maxHeight);
    const paint = [{ x: 0, width: frame.width, fromRow: 0, toRow: this.#height, at: 0 }];
    const record = { frame, at: 0, paint, faults: [] };
    this.#latest = record;
    this.#lastPainted = record;
    this.#recent = [record];
    this.#motion = { travelled: 0, speed: 0 };
    this.#map = emptyStaticMap(frame.height);
    return result(this.#isFull ? 'full' : 'moved', paint);
  }

  #accept(record: FrameRecord): StitchResult {
    this.#latest = record;
    const { frame, at } = record;
    const newRows = at + frame.height - this.#height;
    const previous = this.#lastPainted;
    if (newRows <= 0 || !previous) return result('moved');

    const farAbove = this.#recent.filter((listed) => listed.at <= at - 0.3 * frame.height).length;
    this.#recent = this.#recent.slice(Math.max(0, farAbove - 1));
    const faultReference = this.#recent[0] ?? previous;
    const fitting = Math.min(frame.height, this.#maxHeight - at);
    for (const [place, column] of this.#columns(frame.width).entries()) {
      const faults = seamFaults(faultReference.frame, frame, this.#map, at - faultReference.at, column);
      const previousFaults = previous.faults[place];
      const seam = chooseSeam(
        faultPrefix(faults, this.#map.bars),
        previousFaults
          ? faultPrefix(previousFaults, this.#map.bars)
          : syntheticPrefix(previous.frame, this.#map, column),
        previous.paint[place]?.fromRow ?? 0,
        at - previous.at,
        Math.min(frame.height, newRows),
      );
      record.paint.push({ x: column.x, width: column.width, fromRow: seam, toRow: fitting, at: at + seam });
      record.faults.push(faults);
    }
    this.#lastPainted = record;
    this.#recent.push(record);
    this.#height = at + fitting;
    return result(this.#isFull ? 'full' : 'moved', record.paint);
  }

  /** Splits the width of a frame into the content and a strip for the scroll bar. */
  #columns(width: number): Column[] {
    const split = width - Math.min(this.#scrollBarWidth, Math.floor(width / 8));
    const band = (split * BANDS) / width;
    const content = { x: 0, width: split, bands: { from: 0, to: Math.ceil(band) }, holdsScrollBar: false };
    const bar = { x: split, width: width - split, bands: { from: Math.floor(band), to: BANDS }, holdsScrollBar: true };
    return [content, bar];
  }
}
