import { useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import type { EditedMessage } from '../../modals/editMessageModal';
import { unfinishedEdits } from './unfinishedEdits';

const { read, keep } = unfinishedEdits;

/**
 * Stores an unfinished edit until the server has it or the user discards it. The edit is restored when the user opens
 * the editor again, unless the message has changed since.
 */
export function useUnfinishedEdit({ id, firstId, teamId: roomId, message }: EditedMessage) {
  const { getState } = useStore<RootState>();
  const [account] = useState(() => selectAccountKey(getState()) ?? '');
  const before = desanitize(message).trim();

  function readHtml(): string | undefined {
    const kept = read(account, id) ?? (firstId ? read(account, firstId) : null);
    return kept && [kept.before, ...(kept.earlier ?? [])].includes(before) ? kept.html : undefined;
  }

  /**
   * Returns the texts before the edits that the server hasn't accepted yet. If it refuses them, the message has one of
   * these texts again, and the new edit must still be restored.
   */
  function readEarlier(): string[] {
    const kept = read(account, id);
    return kept ? [...(kept.earlier ?? []), kept.before].filter((text) => text !== before) : [];
  }

  /** Stores the edited text. Deletes the stored edit if `html` is missing. */
  function keepHtml(html?: string): void {
    if (html) keep(account, id, { roomId, before, earlier: readEarlier(), html });
    else if (readHtml()) keep(account, id, null);
    if (firstId) keep(account, firstId, null);
  }

  // When the message has been sent, it gets a new ID from the server. The edit is then stored under this ID, because
  // the temporary one is lost after a restart.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when the ID changes
  useEffect(() => {
    if (firstId) keepHtml(readHtml());
  }, [id]);

  /** `save` returns false when the server has refused the text. The edit then stays stored. */
  async function keepUntilSaved(save: () => unknown): Promise<void> {
    const sent = readHtml();
    const isSaved = (await save()) !== false;
    // If the user has edited the message again during the save, the newer edit stays stored.
    if (isSaved && readHtml() === sent) keepHtml();
  }

  return { readHtml, keepHtml, keepUntilSaved };
}
