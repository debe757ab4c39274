import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../chromium/DevToolsConnection';

/** A frame of a page. When a message arrives, the host uses the frame to check who has sent it. */
export class Frame {
  url = '';
  readonly frames: Frame[] = [];

  constructor(
    /** Chromium's ID for the frame. Empty for the main frame until its window is open. */
    public id: string,
    readonly parent: Frame | null,
  ) {}

  get framesInSubtree(): Frame[] {
    return [this, ...this.frames.flatMap((frame) => frame.framesInSubtree)];
  }
}

export class FrameTree {
  constructor(readonly main: Frame) {}

  find(id: string): Frame | null {
    return this.main.framesInSubtree.find((frame) => frame.id === id) ?? null;
  }

  watch(page: DevToolsSession): void {
    page.on('Page.frameAttached', ({ frameId, parentFrameId }) => {
      const parent = this.find(parentFrameId);
      if (parent && !this.find(frameId)) parent.frames.push(new Frame(frameId, parent));
    });
    page.on('Page.frameDetached', ({ frameId, reason }) => {
      // "swap" means that the frame continues in another process, so it must stay in the list.
      if (reason !== 'swap') this.remove(this.find(frameId));
    });
    page.on('Page.frameNavigated', ({ frame }) => this.onNavigated(frame));
    page.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      const frame = this.find(frameId);
      if (frame) frame.url = url;
    });
  }

  private onNavigated({ id, parentId, url, urlFragment = '' }: Protocol.Page.Frame): void {
    const frame = parentId ? this.find(id) : this.main;
    if (!frame) return;
    frame.url = url + urlFragment;
    for (const child of [...frame.frames]) this.remove(child);
  }

  private remove(frame: Frame | null): void {
    if (!frame?.parent) return;
    frame.parent.frames.splice(frame.parent.frames.indexOf(frame), 1);
  }
}
