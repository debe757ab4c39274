import { useState } from 'react';
import type { SavedEntries } from '../../foundation/session/savedEntries';
import { currentAccountKey } from './composerDb';

/**
 * State for an unfinished text, for example in a form. The text is still there after the user has opened another view
 * or restarted the app. Null when there is none.
 */
export function useUnfinishedEntry<Entry>({ read, keep }: Pick<SavedEntries<Entry>, 'read' | 'keep'>, place: string) {
  const [account] = useState(() => currentAccountKey() ?? '');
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
  /** `show` changes only the displayed text, and not the stored one. */
  return [begun, write, { show, forget }] as const;
}
