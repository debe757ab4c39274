import { useEffect, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import type { AppDispatch } from '../../foundation/store/store';
import {
  type AssistAction,
  type AssistOutcome,
  type AssistReplyContext,
  requestWritingHelp,
} from './requestWritingHelp';

const MOST_KEPT = 8;

export interface AssistPreview {
  action: AssistAction;
  /** Null while the server is writing the suggestion. */
  outcome: AssistOutcome | null;
}

interface ComposerAssistOptions {
  /** Identifies the user, the text field and the message that the user is replying to. */
  place: string;
  draftHtml: string;
  context: AssistReplyContext | null;
  disabled: boolean;
  onReplaceDraft: (html: string) => void;
}

/** The state of the writing help. The draft changes only when the user applies a suggestion or undoes this. */
export function useComposerAssist({ place, draftHtml, context, disabled, onReplaceDraft }: ComposerAssistOptions) {
  const dispatch = useDispatch<AppDispatch>();
  const draft = editorHtmlToMarkup(draftHtml).body;
  const watched = JSON.stringify([place, draft, disabled]);
  const [preview, setPreview] = useState<AssistPreview | null>(null);
  const [undo, setUndo] = useState<{ place: string; beforeHtml: string; after: string } | null>(null);

  // The suggestion is removed when the user changes the draft or opens another chat, because it would no longer fit.
  const [seen, setSeen] = useState(watched);
  if (seen !== watched) {
    setSeen(watched);
    setPreview(null);
    if (undo && (undo.place !== place || undo.after !== draft)) setUndo(null);
  }

  const kept = useRef(new Map<string, AssistOutcome>());
  // biome-ignore lint/correctness/useExhaustiveDependencies: the suggestions for the old `place` are deleted when it changes
  useEffect(() => kept.current.clear(), [place]);

  const run = async (action: AssistAction) => {
    if (disabled || preview?.outcome === null) return;
    const key = `${action} ${watched}`;
    const known = kept.current.get(key) ?? null;
    const asked: AssistPreview = { action, outcome: known };
    setPreview(asked);
    if (known) return;
    const outcome = await dispatch(requestWritingHelp(action, draft, context));
    if (outcome.kind !== 'failed') {
      if (kept.current.size >= MOST_KEPT) kept.current.clear();
      kept.current.set(key, outcome);
    }
    // The suggestion is ignored if the user has cancelled it or requested another one meanwhile.
    setPreview((shown) => (shown === asked ? { action, outcome } : shown));
  };

  const apply = (text: string) => {
    if (disabled) return;
    const html = markupToEditorHtml(text);
    // The text is read back from the HTML, because the text field replaces non-breaking spaces, for example.
    setUndo({ place, beforeHtml: draftHtml, after: editorHtmlToMarkup(html).body });
    setPreview(null);
    onReplaceDraft(html);
  };
  const takeBack = () => {
    if (!undo) return;
    setUndo(null);
    setPreview(null);
    onReplaceDraft(undo.beforeHtml);
  };
  return { draft, preview, run, apply, discard: () => setPreview(null), takeBack: undo && takeBack };
}
