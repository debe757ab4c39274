import { beginHost } from './startup/beginHost';

// Imported only after `beginHost` has started Chromium, so that the rest of the host loads while Chromium starts.
if (beginHost()) {
  const { startHost } = await import('./startup/startHost');
  startHost();
}
