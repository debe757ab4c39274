import { translator } from '../../foundation/text/translator';
import { checkAskAiAttachment } from '../loaders/attachments';

interface ComposerFiles {
  /** The files that can be attached to the question. */
  taken: File[];
  /** Explains why some files were left out. Empty when all can be attached. */
  error: string;
}

/** Returns a translated text with the maximum number of files in place of "{n}". */
export const fileLimitText = (key: string, most: number): string => translator.__(key).replace('{n}', String(most));

/** Checks files that the user has chosen, dropped or pasted. */
export function addComposerFiles(
  files: readonly File[],
  { room, most, isStreaming }: { room: number; most: number; isStreaming: boolean },
): ComposerFiles {
  if (isStreaming) return { taken: [], error: translator.__('ask_ai_attachment_wait') };
  const errors: string[] = [];
  const fitting = files.filter((file) => {
    const refusal = checkAskAiAttachment(file);
    if (refusal) errors.push(translator.__(refusal).replace('{name}', () => file.name));
    return !refusal;
  });
  if (fitting.length > room) errors.push(fileLimitText('ask_ai_attachment_limit', most));
  return { taken: fitting.slice(0, Math.max(0, room)), error: errors.join(' ') };
}
