/**
 * Runs on the page's audio thread, as a script file of its own. The page gets larger blocks than the thread works in: each is
 * a message to the page and one more to the host.
 */
declare abstract class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

const BLOCK_FRAMES = 4096;

class CaptureProcessor extends AudioWorkletProcessor {
  private block = new Float32Array(BLOCK_FRAMES);
  private filled = 0;

  constructor() {
    super();
    // Who wants to end gets what has been gathered until now, and hears that nothing older is on its way.
    this.port.onmessage = () => {
      if (this.filled > 0) this.give();
      this.port.postMessage(null);
    };
  }

  private give(): void {
    const full = this.block.subarray(0, this.filled).slice();
    this.port.postMessage(full, [full.buffer]);
    this.filled = 0;
  }

  process([input]: Float32Array[][]): boolean {
    const samples = input?.[0];
    if (!samples) return true;
    this.block.set(samples, this.filled);
    this.filled += samples.length;
    if (this.filled + samples.length > BLOCK_FRAMES) this.give();
    return true;
  }
}

registerProcessor('zozuri-capture-processor', CaptureProcessor);
