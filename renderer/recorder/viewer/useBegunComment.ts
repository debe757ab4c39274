import { useState } from 'react';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text as words } from '../../server/apiSchemas/schemaParts';

const { read, keep } = keptEntries('recordingComments', words);

/** What somebody writes about a recording, or in answer to a comment: it waits for them there until the server has it. */
export function useBegunComment(place: string) {
  const [account] = useState(() => keptAccount() ?? '');
  const [text, setText] = useState(() => read(account, place) ?? '');
  return {
    text,
    /** Changes only what is shown. */
    setText,
    write(next: string): void {
      setText(next);
      keep(account, place, next || null);
    },
    /** The server has the text. Another may have been begun meanwhile. */
    forget(sent: string): void {
      if (read(account, place) === sent) keep(account, place, null);
    },
  };
}
