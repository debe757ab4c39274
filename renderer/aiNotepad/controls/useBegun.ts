import { useState } from 'react';
import { keptAccount } from '../../composer/kept/keptDb';
import type { KeptEntries } from '../../foundation/session/keptEntries';

/**
 * What somebody has begun to write in a place: it waits for them there over a look elsewhere and a restart. Null before, and
 * once it was sent or given up.
 */
export function useBegun<Entry>({ read, keep }: Pick<KeptEntries<Entry>, 'read' | 'keep'>, place: string) {
  const [account] = useState(() => keptAccount() ?? '');
  const [begun, setBegun] = useState(() => read(account, place));
  const write = (entry: Entry | null) => {
    setBegun(entry);
    keep(account, place, entry);
  };
  return [begun, write] as const;
}
