import { type ComponentType, lazy, Suspense, useState } from 'react';

/** A page in a bundle of its own. */
export interface LazyPageFile {
  load: () => Promise<ComponentType>;
  Late: ComponentType;
  /** Set once it was preloaded. */
  loaded?: ComponentType;
}

export const lazyPage = (load: () => Promise<ComponentType>): LazyPageFile => ({
  load,
  Late: lazy(async () => ({ default: await load() })),
});

export async function preload(file: LazyPageFile): Promise<void> {
  file.loaded = await file.load();
}

/** A preloaded page is drawn at once; the place of another stays empty until it is there. */
export function LazyPage({ file }: { file: LazyPageFile }) {
  const [View] = useState<ComponentType>(() => file.loaded ?? file.Late);
  return (
    <Suspense fallback={null}>
      <View />
    </Suspense>
  );
}
