import { beginHost } from './startup/beginHost';

// The rest of the host is imported only after `beginHost` has begun to start Chromium, so that both load at the same
// time.
if (beginHost()) {
  const { startHost } = await import('./startup/startHost');
  startHost();
}
