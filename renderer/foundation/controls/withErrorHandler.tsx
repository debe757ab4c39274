import { Component, type ComponentType, type ErrorInfo } from 'react';
import { isDesktopBuild } from '../identity/appIdentity';
import { KV } from '../KV';
import { log } from '../log/log';
import { platform } from '../platform/platform';
import { RenderFailed } from './RenderFailed';

interface State {
  hasError: boolean;
}

/**
 * Wraps a view. If the view can't be rendered, an error with a retry button replaces it, and the rest of the page keeps
 * working.
 */
export function withErrorHandler<Props extends object>(View: ComponentType<Props>): ComponentType<Props> {
  const name = View.displayName || View.name || 'Unknown';

  return class ErrorHandled extends Component<Props, State> {
    static displayName = `withErrorHandler(${name})`;
    override state: State = { hasError: false };

    static getDerivedStateFromError = (): State => ({ hasError: true });

    override componentDidCatch(error: Error, { componentStack }: ErrorInfo): void {
      const tag = '[withErrorHandler]';
      log.error(tag, { tag, component: name, stack: error?.stack, componentStack, redacted: false });
      if (isDesktopBuild && KV.logEveryThing) platform.ipc.send('openDevTools');
    }

    override render() {
      if (this.state.hasError) return <RenderFailed onRetry={() => this.setState({ hasError: false })} />;
      return <View {...this.props} />;
    }
  };
}
