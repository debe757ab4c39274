import { useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import type { AskAiThread } from '../records/askAiRecords';
import { saveAskAiThreadPreferencesAsync } from './actions/saveAskAiThreadPreferencesAsync';

export interface ThreadPreferences {
  savingThreadId: string | null;
  save: (thread: AskAiThread, change: { title: string } | { pinned: boolean }) => Promise<boolean>;
}

/** Renames or pins a conversation. While a change is being saved, further changes are rejected. */
export function useThreadPreferences(): ThreadPreferences {
  const dispatch = useDispatch<AppDispatch>();
  const isSaving = useRef(false);
  const [savingThreadId, setSavingThreadId] = useState<string | null>(null);
  const save: ThreadPreferences['save'] = async ({ id }, change) => {
    if (isSaving.current) return false;
    isSaving.current = true;
    setSavingThreadId(id);
    try {
      return await dispatch(saveAskAiThreadPreferencesAsync(id, change));
    } finally {
      isSaving.current = false;
      setSavingThreadId(null);
    }
  };
  return { savingThreadId, save };
}
