/** The switches that the person gave and the application appended; Chromium gets them all when it is started. */
export class CommandLine {
  private readonly switches = new Map<string, string>();

  /** Takes the switches out of a program's arguments, as `--name` or `--name=value`. */
  addFrom(values: readonly string[]): void {
    for (const value of values) {
      const [, name, content] = /^--([^=]+)(?:=(.*))?$/s.exec(value) ?? [];
      if (name) this.appendSwitch(name, content);
    }
  }

  appendSwitch(name: string, value = ''): void {
    this.switches.set(name.replace(/^--/, '').toLowerCase(), value);
  }

  getSwitchValue(name: string): string {
    return this.switches.get(name) ?? '';
  }

  /** The switches as Chromium's command line takes them. */
  toArguments(): string[] {
    return [...this.switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`));
  }
}
