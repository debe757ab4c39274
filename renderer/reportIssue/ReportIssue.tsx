/*
 * Owns the draft of the report and connects the form to preparation, storage and sending. Opening
 * starts the preparation, and the form stays hidden until the screenshot and the restored storage
 * are there. From then on each change of the draft is saved. Sending moves the submit state from
 * 'submitting' to the result, which the form then shows.
 */
import { useEffect, useState } from 'react';
import { useSelector } from 'react-redux';
import { selectAccountKey } from '../auth/authSelectors';
import { AppNav } from '../foundation/session/AppNav';
import { persistentStorage } from '../foundation/session/persistentStorage';
import { type RootState, store } from '../foundation/store/store';
import { HelpSupportForm } from './HelpSupportForm';
import { prepareReport } from './prepareReport';
import {
  newDraft,
  ownDraft,
  prepared,
  type ReportDraft,
  reopened,
  withFiles,
  withKind,
  withoutAttachment,
} from './reportDraft';
import type { ReportKind } from './reportTables';
import { saveReportDraft, withSavedReport } from './savedReport';
import { submitReport } from './submitReport';

interface ReportIssueProps {
  isOpen: boolean;
  requestedKind: ReportKind;
  onClose: () => void;
  onOpenWebSupport: () => void;
}

/**
 * The dialog for reports to the support team. It also works without a sign-in, and keeps the text until the report is
 * sent.
 */
export function ReportIssue({ isOpen, requestedKind, onClose, onOpenWebSupport }: ReportIssueProps) {
  const [draft, setDraft] = useState(() => newDraft(requestedKind));
  // Keeps the dialog hidden during preparation. Otherwise the dialog itself could be in the
  // screenshot.
  const [isReady, setIsReady] = useState(false);
  const signedIn = useSelector((state: RootState) => state.auth.isLoggedIn);
  const account = useSelector(selectAccountKey);
  // Merges only the top level. The updater form applies the changes to the latest draft, even when
  // several come before the next render.
  const change = (changes: Partial<ReportDraft>) => setDraft((current) => ({ ...current, ...changes }));

  useEffect(() => {
    // Deletes the text of the report when the user signs out, even while the dialog is closed. The next user must not
    // see it.
    setDraft((current) => ownDraft(current, account));
    if (!isOpen) return undefined;
    // Belongs to this run of the effect. After closing, or after a change of account or kind, a
    // late preparation finds false and is dropped.
    let isWanted = true;
    setDraft((current) => reopened(current, requestedKind));
    void Promise.all([prepareReport(), persistentStorage.restored()]).then(([{ screenshot, recentCrash }]) => {
      if (!isWanted) return;
      // Read from the store after the wait, because the values from the render may be older than
      // the restored data.
      const { auth, discovery } = store.getState();
      const openContext = { signedIn: auth.isLoggedIn, recentCrash };
      // An email that is empty or only spaces falls through to the user name.
      const knownEmail = discovery.email.trim() || AppNav.Get().Username.trim();
      setDraft((current) => prepared(withSavedReport(current), { openContext, screenshot, knownEmail }));
      setIsReady(true);
    });
    return () => {
      isWanted = false;
      setIsReady(false);
    };
  }, [isOpen, requestedKind, account]);

  // Waits for isReady, because saving earlier could overwrite the stored report before
  // withSavedReport has read it.
  useEffect(() => {
    if (isReady) saveReportDraft(draft);
  }, [isReady, draft]);

  const submit = async () => {
    // Must come before the request: the result is accepted only while the phase is still
    // 'submitting'.
    change({ submitState: { phase: 'submitting' } });
    const submitState = await submitReport(draft, store.getState().auth);
    // Ignores the result if the user has signed out during the request.
    setDraft((current) => (current.submitState.phase === 'submitting' ? { ...current, submitState } : current));
  };

  return (
    <HelpSupportForm
      isOpen={isOpen && isReady}
      draft={draft}
      signedIn={signedIn}
      onChange={change}
      onKindChange={(kind) => setDraft((current) => withKind(current, kind))}
      onAddFiles={(files) => setDraft((current) => withFiles(current, files))}
      onRemoveAttachment={(id) => setDraft((current) => withoutAttachment(current, id))}
      onSubmit={submit}
      onClose={onClose}
      onOpenWebSupport={onOpenWebSupport}
    />
  );
}
