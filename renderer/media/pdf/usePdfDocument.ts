/*
 * Runs a PDF load for the current address and file, and mirrors the loader's states into React
 * state. The effect hands setState to loadPdf as its listener and keeps the returned handle in a
 * ref, through which both the cleanup and submitPassword reach the running load.
 */
import { useEffect, useRef, useState } from 'react';
import { useDispatch, useStore } from 'react-redux';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { documentAddresses } from '../documentAddresses';
import { refreshFileAddresses } from '../refreshFileAddresses';
import { loadPdf, type PdfLoaderState, type PdfRequest } from './pdfDocumentLoader';

type WantedPdf = Pick<PdfRequest, 'url' | 'fallbackUrl' | 'fileId'>;

/** Loads the PDF at an address. When the address changes, loading the previous PDF is cancelled. */
export function usePdfDocument({ url, fallbackUrl, fileId }: WantedPdf) {
  const store = useStore<RootState>();
  const dispatch = useDispatch<AppDispatch>();
  const [state, setState] = useState<PdfLoaderState>({ status: 'idle' });
  const loading = useRef<ReturnType<typeof loadPdf>>(undefined);
  useEffect(() => {
    if (!url) return;
    // Read from the store at each call, so the loader gets the current session ID and a change of
    // it doesn't restart the effect.
    const sessionId = () => store.getState().auth.sessionId;
    const isStillSignedIn = whileSignedIn(store.getState);
    const renew = async () => {
      const file = await dispatch(refreshFileAddresses(fileId));
      // Null from refreshFileAddresses becomes an empty list, so the loader has no further address
      // to try.
      return file ? documentAddresses(file) : [];
    };
    loading.current = loadPdf({ url, fallbackUrl, fileId, sessionId, isStillSignedIn, renew }, setState);
    return () => {
      loading.current?.cancel();
      setState({ status: 'idle' });
    };
  }, [url, fallbackUrl, fileId, store, dispatch]);
  return { state, submitPassword: (password: string) => loading.current?.submitPassword(password) };
}
