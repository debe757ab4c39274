import { beginHost } from './startup/beginHost';

// The rest of the host loads while the browser starts.
if (beginHost()) {
  const { startHost } = await import('./startup/startHost');
  startHost();
}
