import { type ComponentType, type ReactNode, useEffect, useState } from 'react';

/** A component in a file that the page's first view doesn't wait for. */
export class LateComponent<Props> {
  loaded: ComponentType<Props> | undefined;

  constructor(private readonly load: () => Promise<ComponentType<Props>>) {}

  async preload(): Promise<void> {
    this.loaded ??= await this.load();
  }
}

interface LateProps<Props> {
  of: LateComponent<Props>;
  props: Props;
  /** Something simpler, shown until the component is there, which is once. */
  until: ReactNode;
}

export function Late<Props extends object>({ of, props, until }: LateProps<Props>) {
  const [View, setView] = useState(() => of.loaded);
  useEffect(() => {
    if (!View) void of.preload().then(() => setView(() => of.loaded));
  }, [View, of]);
  return View ? <View {...props} /> : until;
}
