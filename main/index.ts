import { beginHost } from './startup/beginHost';

// Imported only now, so that the rest of the host loads while the browser starts.
if (beginHost()) {
  const { startHost } = await import('./startup/startHost');
  startHost();
}
