/*
 * Catches errors from rendering the tree below it and replaces that tree with an error page. React
 * first derives the error text, then renders the page, and calls `componentDidCatch` once the page
 * is in the document. Nothing resets the state, so reloading is the way back.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { couldNotStartTexts, errorTextOf, logRootFailure, showPage } from './couldNotStart';

interface Props {
  children: ReactNode;
  /** Prefix of the log lines about the error. */
  tag?: string;
  /**
   * Replaces the default texts. The advice is left out when it is empty.
   */
  texts?: typeof couldNotStartTexts;
}

/** Shows the error and a reload button when rendering failed and no inner error boundary caught it. */
export class RootErrorBoundary extends Component<Props, { errorText: string | null }> {
  override state = { errorText: null as string | null };

  static getDerivedStateFromError(error: unknown) {
    return { errorText: errorTextOf(error) };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    const { tag = '[RootErrorBoundary]' } = this.props;
    logRootFailure(tag, tag, error, componentStack);
    showPage();
  }

  override render(): ReactNode {
    const { errorText } = this.state;
    const { children, texts = couldNotStartTexts } = this.props;
    // Compares with null and not for truthiness, so an error whose text is empty still shows the
    // error page.
    if (errorText === null) return children;
    return (
      <main className="couldNotStart draggable">
        <h1>{texts.title}</h1>
        {texts.advice && <p>{texts.advice}</p>}
        <button type="button" className="nonDraggable" onClick={() => location.reload()}>
          {texts.reload}
        </button>
        <div className="nonDraggable">
          <textarea className="error-report-textarea" aria-label={texts.title} readOnly value={errorText} />
        </div>
      </main>
    );
  }
}
