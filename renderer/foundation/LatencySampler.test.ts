// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { LatencySampler } from './LatencySampler';
import { platform } from './platform/platform';

test('sends one analytics event for all latencies, and then forgets them', () => {
  const sent = vi.spyOn(platform.ipc, 'send').mockReturnValue();
  const sampler = new LatencySampler();
  // NaN is dropped, so n is 4 and the sorted samples are 10, 20, 30, 40. Index 2 gives the median
  // 30, and index 3 gives the 95th percentile 40.
  for (const sample of [40, 10, Number.NaN, 30, 20]) sampler.record(sample);
  sampler.flush(7, 'live');
  // Nothing is left to send, so this flush adds no event.
  sampler.flush(7, 'live');
  sampler.record(5);
  sampler.flush(7, undefined);
  const stamps = { session: expect.any(String), platform: 'web', meeting_id: 7 };
  expect(sent.mock.calls).toMatchObject([
    ['trackAnalyticsEvent', { ...stamps, p50_ms: 30, p95_ms: 40, n: 4, meeting_status: 'live' }],
    ['trackAnalyticsEvent', { ...stamps, p50_ms: 5, p95_ms: 5, n: 1 }],
  ]);
});
