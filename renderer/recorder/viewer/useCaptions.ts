/*
 * Keeps track of the caption language that the user has chosen and loads its captions on demand.
 * The loaded text is turned into an object URL that a video track can use, and is kept per
 * language, so each is fetched again only if no URL was stored.
 */
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { log } from '../../foundation/log/log';
import type { RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { sessionTokenOf } from '../recorderChecks';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';

interface CaptionLanguage {
  language: string;
  label: string;
  /** URL of the captions, once they are loaded. */
  trackUrl?: string;
}

/**
 * Returns the available caption languages and the chosen one. The captions of a language are loaded when the user first
 * chooses it.
 */
export function useCaptions(recording: Recording | null) {
  const { getState } = useStore<RootState>();
  const [chosen, setChosen] = useState('');
  const [trackUrls, setTrackUrls] = useState<Readonly<Record<string, string>>>({});
  // Held in a ref, because the cleanup below runs with the values of the first render and would
  // not see later track URLs.
  const made = useRef<string[]>([]);
  useEffect(
    () => () => {
      // An object URL keeps its blob in memory until it is revoked.
      for (const address of made.current) URL.revokeObjectURL(address);
    },
    [],
  );

  // A language without a label shows its code in capitals, such as DE for de.
  const languages = (recording?.caption_languages ?? []).map(
    ({ language, label }): CaptionLanguage => ({
      language,
      label: label ?? language.toUpperCase(),
      trackUrl: trackUrls[language],
    }),
  );
  const choose = async (language: string) => {
    // Set before loading, so the choice shows at once. It stays after a failure, and choosing the
    // language again repeats the request.
    setChosen(language);
    if (!recording || !language || trackUrls[language]) return;
    try {
      const { vtt } = await recorderService.getCaptions(sessionTokenOf(getState), recording.id, language);
      const address = URL.createObjectURL(new Blob([vtt], { type: 'text/vtt' }));
      made.current.push(address);
      // Builds on the latest state, because another language may have finished loading during the
      // wait.
      setTrackUrls((others) => ({ ...others, [language]: address }));
    } catch (failure) {
      log.error('[RecorderViewer/captions]', failure);
      showToast('recorder_captions_unavailable', 'warning');
    }
  };
  return { languages, chosen, choose };
}
