import { type ComponentType, type ReactNode, useEffect, useState } from 'react';

/** A component whose code is loaded later, so that the app starts faster. */
export class LazyComponent<Props> {
  loaded: ComponentType<Props> | undefined;

  constructor(private readonly load: () => Promise<ComponentType<Props>>) {}

  async preload(): Promise<void> {
    this.loaded ??= await this.load();
  }
}

interface LazyProps<Props> {
  of: LazyComponent<Props>;
  props: Props;
  /** Shown until the component has been loaded. */
  until: ReactNode;
}

export function Lazy<Props extends object>({ of, props, until }: LazyProps<Props>) {
  const [View, setView] = useState(() => of.loaded);
  useEffect(() => {
    if (!View) void of.preload().then(() => setView(() => of.loaded));
  }, [View, of]);
  return View ? <View {...props} /> : until;
}
