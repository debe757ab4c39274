import { useEffect, useRef } from 'react';
import { quickNoteChannels } from '../../../common/quickNotes';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import type { QuickNoteFiling } from './fileQuickNote';
import { themeAccentColour } from './themeAccentColour';

interface Options {
  /** True when notes can be saved now. */
  available: boolean;
  currentUserId: string | null;
  fileQuickNote: (note: unknown, options: { available: boolean }) => Promise<QuickNoteFiling | undefined>;
}

function report(context: { available: boolean; userId: string | null; theme: { accent?: string } }): void {
  try {
    platform.ipc.send(quickNoteChannels.context, context);
  } catch (failure) {
    log.warn('[quickNote] could not report the context', failure);
  }
}

/** Saves notes from the quick-note window. Also tells the host who is signed in, and whether notes can be saved now. */
export function useQuickNoteFiling({ available, currentUserId, fileQuickNote }: Options): void {
  const latest = useRef({ available, fileQuickNote });
  latest.current = { available, fileQuickNote };

  useEffect(
    () =>
      platform.ipc.on(quickNoteChannels.file, async (note: unknown) => {
        const { available: isAvailable, fileQuickNote: file } = latest.current;
        try {
          const result = await file(note, { available: isAvailable });
          if (result) platform.ipc.send(quickNoteChannels.filed, result);
        } catch (failure) {
          log.error('[quickNote] filing threw', failure);
        }
      }),
    [],
  );

  useEffect(() => {
    let last = '';
    const tell = () => {
      const context = { available, userId: currentUserId, theme: { accent: themeAccentColour() } };
      const written = JSON.stringify(context);
      if (written !== last) report(context);
      last = written;
    };
    tell();
    // At the first paint, the company's colours aren't applied yet. They are sent to the host again whenever they
    // change.
    const watcher = new MutationObserver(tell);
    watcher.observe(document.documentElement, { attributeFilter: ['style'] });
    watcher.observe(document.body, { attributeFilter: ['class'] });
    return () => {
      watcher.disconnect();
      report({ available: false, userId: currentUserId, theme: {} });
    };
  }, [available, currentUserId]);
}
