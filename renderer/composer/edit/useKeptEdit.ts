import { useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import type { EditedMessage } from '../../modals/editMessageModal';
import { keptEdits } from './keptEdits';

const { read, keep } = keptEdits;

/**
 * Stores an unfinished edit until the server has it or the user discards it. It is restored when the message is opened
 * again, unless the message has changed meanwhile.
 */
export function useKeptEdit({ id, firstId, teamId: roomId, message }: EditedMessage) {
  const { getState } = useStore<RootState>();
  const [account] = useState(() => selectAccountKey(getState()) ?? '');
  const before = desanitize(message).trim();

  function readHtml(): string | undefined {
    const kept = read(account, id) ?? (firstId ? read(account, firstId) : null);
    return kept?.before === before ? kept.html : undefined;
  }

  /** Stores the edit. Without `html`, the text is unchanged, so a stored edit is deleted. */
  function keepHtml(html?: string): void {
    if (html) keep(account, id, { roomId, before, html });
    else if (readHtml()) keep(account, id, null);
    if (firstId) keep(account, firstId, null);
  }

  // When the server has given the message an ID, the edit moves to this ID. The temporary ID that the message had
  // before is unknown after a restart.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when the ID changes
  useEffect(() => {
    if (firstId) keepHtml(readHtml());
  }, [id]);

  /** `save` returns false when the server has refused the text. The edit then stays stored. */
  async function keepUntilSaved(save: () => unknown): Promise<void> {
    const sent = readHtml();
    const isSaved = (await save()) !== false;
    // The user may have opened the message again and changed the text meanwhile. That newer edit is kept.
    if (isSaved && readHtml() === sent) keepHtml();
  }

  return { readHtml, keepHtml, keepUntilSaved };
}
