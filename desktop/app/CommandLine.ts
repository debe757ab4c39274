/** Switches from the command line and from the app's own code. All of them are passed on to Chromium. */
export class CommandLine {
  private readonly switches = new Map<string, string>();

  /** Adds all arguments of the form `--name` or `--name=value`. */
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

  toArguments(): string[] {
    return [...this.switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`));
  }
}
