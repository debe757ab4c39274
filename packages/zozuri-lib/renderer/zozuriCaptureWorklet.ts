/**
 * This script runs on the browser's audio thread. It combines small blocks of audio, because each block costs a message
 * to the page and another one to the host.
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
    // Each message from the page is a request to flush. The collected samples are sent, and then null, so that the page
    // knows that it has received everything.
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
