import type { XConnection } from './XConnection';

interface Property {
  name: string;
  type: string;
  data: Buffer;
}

/**
 * Sets properties of a Chromium window, and restores them when Chromium overwrites them. For example, Chromium replaces
 * the icon with every new title.
 */
export class WindowProperties {
  /**
   * The properties to restore when Chromium overwrites them, keyed by the X server's number for the property's name.
   */
  private readonly lasting = new Map<number, Property>();
  private readonly stopListening: () => void;

  constructor(
    private readonly connection: XConnection,
    private readonly window: number,
  ) {
    this.stopListening = connection.onEvent(({ name, wid, atom = 0 }) => {
      const ours = this.lasting.get(atom);
      if (ours && name === 'PropertyNotify' && wid === window) void this.restore(ours);
    });
  }

  private async restore(ours: Property): Promise<void> {
    const found = await this.connection.property(this.window, ours.name);
    const isLatest = this.lasting.get(this.connection.atom(ours.name)) === ours;
    if (isLatest && !found?.data.equals(ours.data)) this.send(ours);
  }

  private send({ name, type, data }: Property): void {
    this.connection.setProperty(this.window, name, type, 32, data);
  }

  /** Writes a property that consists of 32-bit numbers. */
  write(name: string, type: string, values: readonly number[] | Buffer): void {
    const data = Buffer.isBuffer(values) ? values : Buffer.from(Uint32Array.from(values).buffer);
    const property = { name, type, data };
    this.lasting.set(this.connection.atom(name), property);
    this.send(property);
  }

  has = (name: string): boolean => this.lasting.has(this.connection.atom(name));

  stop(): void {
    this.stopListening();
    this.lasting.clear();
  }
}
