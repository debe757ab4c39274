import { Component, type ErrorInfo, type ReactNode } from 'react';
import { errorTextOf, logRootFailure, showPage, couldNotStartTexts as texts } from './couldNotStart';

interface Props {
  children: ReactNode;
}

/** Shows what went wrong when nothing below could. */
export class RootErrorBoundary extends Component<Props, { errorText: string | null }> {
  override state = { errorText: null as string | null };

  static getDerivedStateFromError(error: unknown) {
    return { errorText: errorTextOf(error) };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    logRootFailure('[RootErrorBoundary]', '[RootErrorBoundary]', error, componentStack);
    showPage();
  }

  override render(): ReactNode {
    const { errorText } = this.state;
    if (errorText === null) return this.props.children;
    return (
      <main className="couldNotStart draggable">
        <h1>{texts.title}</h1>
        <p>{texts.advice}</p>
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
