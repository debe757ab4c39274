import { useState } from 'react';
import type { KeptEntries } from '../../foundation/session/keptEntries';
import { keptAccount } from './keptDb';

/**
 * What somebody has begun to write in a place: it waits for them there over a look elsewhere and a restart. Null before, and
 * once it was sent or given up.
 */
export function useBegun<Entry>({ read, keep }: Pick<KeptEntries<Entry>, 'read' | 'keep'>, place: string) {
  const [account] = useState(() => keptAccount() ?? '');
  const [begun, show] = useState(() => read(account, place));
  const write = (entry: Entry | null) => {
    show(entry);
    keep(account, place, entry);
  };
  /** The server has it. Something else may have been begun meanwhile. */
  const forget = (sent: Entry) => {
    if (read(account, place) === sent) keep(account, place, null);
  };
  /** `show` changes only what is seen: until the server has the words, they stay kept. */
  return [begun, write, { show, forget }] as const;
}
