import type { EmojiMartData } from '@emoji-mart/data';
import { log } from '../../foundation/log/log';

interface EmojiCatalogue {
  data: EmojiMartData;
  /** An emoji's id to the other names that it goes by. */
  aliasesById: Map<string, string[]>;
}

let loading: Promise<void> | undefined;
let catalogue: EmojiCatalogue | undefined;

async function load(): Promise<void> {
  try {
    const { default: data } = await import('@emoji-mart/data');
    const aliasesById = new Map<string, string[]>();
    for (const [alias, id] of Object.entries((data as EmojiMartData).aliases)) {
      aliasesById.set(id, [...(aliasesById.get(id) ?? []), alias]);
    }
    catalogue = { data: data as EmojiMartData, aliasesById };
  } catch (failure) {
    loading = undefined;
    log.error('[RichTextInput emoji]', failure);
  }
}

/** The catalogue is larger than the rest of the input; it comes once there is a place to write in. */
export function loadEmojiData(): Promise<void> {
  loading ??= load();
  return loading;
}

/** Nothing until it has been loaded. */
export const emojiCatalogue = (): EmojiCatalogue | undefined => catalogue;
