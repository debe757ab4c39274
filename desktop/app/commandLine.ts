/** Switches for Chromium, read when it is started. */
export class CommandLine {
  /**
   * A switch without a value is stored with an empty string.
   */
  private readonly switches = new Map<string, string>();

  appendSwitch(name: string, value = ''): void {
    // Setting a name again replaces its value. Letter case is kept.
    this.switches.set(name.replace(/^--/, ''), value);
  }

  hasSwitch(name: string): boolean {
    return this.switches.has(name);
  }

  getSwitchValue(name: string): string {
    // Absent switches and switches without a value both give an empty string, so `hasSwitch` tells
    // them apart.
    return this.switches.get(name) ?? '';
  }

  removeSwitch(name: string): void {
    this.switches.delete(name);
  }

  appendArgument(_value: string): void {}

  /** As Chromium takes them. */
  toArguments(): string[] {
    return [...this.switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`));
  }
}
