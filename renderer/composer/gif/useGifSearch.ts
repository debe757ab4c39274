import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import { log } from '../../foundation/log/log';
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

/** What the GIF service has for what is typed; nothing is asked while the picker is closed. */
export function useGifSearch(isOpen: boolean) {
  const config = useSelector(({ auth }: RootState) => auth.conf.KlipyConfig ?? null);
  const isEnabled = isGifServiceEnabled(config);
  const [settings] = useState(readSettings);
  const [term, setTerm] = useState('');
  const [found, setFound] = useState(noGifs);
  const [isLoading, setLoading] = useState(true);
  const lastRequest = useRef(0);

  const showPage = async (page: number) => {
    lastRequest.current += 1;
    const request = lastRequest.current;
    const isLatest = () => request === lastRequest.current;
    setLoading(true);
    try {
      const answer = await fetchGifs(term, page, settings, config);
      if (isLatest()) setFound(answer);
    } catch (failure) {
      if (isLatest()) {
        log.error('[Klipy/fetch]', failure);
        setFound({ ...noGifs, page, hasFailed: true });
      }
    }
    if (isLatest()) setLoading(false);
  };

  const showFirst = useEffectEvent(() => void showPage(1));
  useEffect(() => {
    if (!isOpen || !isEnabled) return;
    const timer = setTimeout(() => showFirst(), term ? SEARCH_AFTER_MS : 0);
    return () => clearTimeout(timer);
  }, [isOpen, isEnabled, term]);

  const share = ({ id }: Gif) => {
    shareGif(id, term, config).catch((failure) => log.error('[Klipy/share]', failure));
  };
  return { isEnabled, term, setTerm, ...found, isLoading, showPage, share };
}
