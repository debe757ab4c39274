import { useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import type { EditedMessage } from '../../modals/editMessageModal';
import { keptEdits } from './keptEdits';

const { read, keep } = keptEdits;

/**
 * A correction outlives its editor and the page, until the server has it or the person drops it. It stands there when the
 * message is opened again, unless that has other words by then.
 */
export function useKeptEdit({ id, firstId, teamId: roomId, message }: EditedMessage) {
  const { getState } = useStore<RootState>();
  const [account] = useState(() => selectAccountKey(getState()) ?? '');
  const before = desanitize(message).trim();

  function readHtml(): string | undefined {
    const kept = read(account, id) ?? (firstId ? read(account, firstId) : null);
    return kept?.before === before ? kept.html : undefined;
  }

  /** Nothing when the text is as it was. */
  function keepHtml(html?: string): void {
    if (html) keep(account, id, { roomId, before, html });
    else if (readHtml()) keep(account, id, null);
    if (firstId) keep(account, firstId, null);
  }

  // The next page knows the message by its new id alone.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another id is news
  useEffect(() => {
    if (firstId) keepHtml(readHtml());
  }, [id]);

  /** `save` answers false when the server has refused the text: then it waits for the next time. */
  async function keepUntilSaved(save: () => unknown): Promise<void> {
    const sent = readHtml();
    const isSaved = (await save()) !== false;
    // The message may have been opened again meanwhile, and its next correction be begun.
    if (isSaved && readHtml() === sent) keepHtml();
  }

  return { readHtml, keepHtml, keepUntilSaved };
}
