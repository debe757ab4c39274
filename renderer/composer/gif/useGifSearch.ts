/*
 * Holds the state of a GIF search: the term, the page of results and whether one is loading.
 * Opening the picker or changing the term starts page 1 through the effect, and `showPage` loads
 * other pages. Both go through `atPause`, whose signal decides whether a result may still be
 * stored.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useSelector } from 'react-redux';
import { log } from '../../foundation/log/log';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import type { RootState } from '../../foundation/store/store';
import {
  fetchGifs,
  GIF_PREVIEW_QUALITY,
  GIF_QUALITY,
  type Gif,
  type GifPage,
  type GifSettings,
  isGifServiceEnabled,
  shareGif,
} from './fetchGifs';

const SEARCH_AFTER_MS = 500;

const noGifs: GifPage & { hasFailed?: boolean } = { gifs: [], page: 1, hasPrev: false, hasNext: false };

const readSettings = (): GifSettings => ({
  locale: localStorage.getItem('appLanguage') || 'en-US',
  quality: GIF_QUALITY,
  previewQuality: GIF_PREVIEW_QUALITY,
  contentFilter: 'high',
});

/** Searches for GIFs while the user is typing. No request is sent while the picker is closed. */
export function useGifSearch(isOpen: boolean) {
  const config = useSelector(({ auth }: RootState) => auth.conf.KlipyConfig ?? null);
  const isEnabled = isGifServiceEnabled(config);
  const [settings] = useState(readSettings);
  const [term, setTerm] = useState('');
  const [found, setFound] = useState(noGifs);
  const [isLoading, setLoading] = useState(true);
  const atPause = useTypingPause(SEARCH_AFTER_MS);

  const showPage = (page: number, wait = 0) =>
    atPause(async (signal) => {
      setLoading(true);
      let result: typeof noGifs;
      try {
        result = await fetchGifs(term, page, settings, config);
      } catch (failure) {
        if (!signal.aborted) log.error('[Klipy/fetch]', failure);
        // The requested page number is kept, but the earlier GIFs are dropped. The next success
        // replaces the whole object, which also removes `hasFailed`.
        result = { ...noGifs, page, hasFailed: true };
      }
      // An outdated search must leave the loading state alone too, as a newer one may still be
      // running.
      if (signal.aborted) return;
      setFound(result);
      setLoading(false);
    }, wait);

  // Reads the latest term and settings without making the effect depend on them.
  const showFirst = useEffectEvent((wait: number) => showPage(1, wait));
  useEffect(() => {
    // Popular GIFs load at once; a typed term waits 500 ms.
    if (isOpen && isEnabled) showFirst(term ? SEARCH_AFTER_MS : 0);
    else atPause();
  }, [isOpen, isEnabled, term, atPause]);

  const share = ({ id }: Gif) => {
    shareGif(id, term, config).catch((failure) => log.error('[Klipy/share]', failure));
  };
  return { isEnabled, term, setTerm, ...found, isLoading, showPage, share };
}
