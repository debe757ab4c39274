import { useState } from 'react';
import type { KeptEntries } from '../../foundation/session/keptEntries';
import { keptAccount } from './keptDb';

/**
 * State for text that the user has begun to write, for example in a form. It is still there after they have opened
 * another view or restarted the app. Null when there is none.
 */
export function useBegun<Entry>({ read, keep }: Pick<KeptEntries<Entry>, 'read' | 'keep'>, place: string) {
  const [account] = useState(() => keptAccount() ?? '');
  const [begun, show] = useState(() => read(account, place));
  const write = (entry: Entry | null) => {
    show(entry);
    keep(account, place, entry);
  };
  /**
   * Called when the server has received the text `sent`. Deletes the stored text, unless the user has changed it since
   * then.
   */
  const forget = (sent: Entry) => {
    if (read(account, place) === sent) keep(account, place, null);
  };
  /** `show` changes only what is displayed. The text stays stored until the server has it. */
  return [begun, write, { show, forget }] as const;
}
