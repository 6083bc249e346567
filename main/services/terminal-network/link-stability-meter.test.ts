/*
 * Checks the link's statistics by plugging and unplugging an adapter in step with the simulated
 * clock, one state for each sample of 400 ms.
 */
import { expect, test } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { GYM_ADAPTER } from '../../../service/devices/adapters';
import { createNetworkContext } from '../../../service/testing/network-context';
import { createLinkStabilityMeter } from './link-stability-meter';

async function startMeter() {
  const { context, clock, network } = await createNetworkContext();
  const meter = createLinkStabilityMeter(context);
  meter.start('192.168.1.201');
  /** One sample for each character: "+" with the link up. */
  async function sample(states: string) {
    for (const state of states) {
      // Changed before the clock moves, so the sample at the end of the step sees this state.
      network.changeAdapter(GYM_ADAPTER, { plugged: state === '+' });
      await clock.advance(400);
    }
  }
  return { meter, clock, sample };
}

// In the first row the link is down from 1600 ms to 2400 ms, which gives 800. In the second the
// last drop is still open, and stop closes it: 2400 - 1200 = 1200.
test.each([
  ['+++--+++++', { transitions: 2, upPercent: 80, longestDownMs: 800, nicAlias: GYM_ADAPTER, durationMs: 4000 }],
  ['-+----', { transitions: 2, upPercent: 16.7, longestDownMs: 1200 }],
  ['', { samples: 0, upPercent: 0, nicAlias: null }],
])('the samples "%s" are reported once', async (states, report) => {
  const { meter, sample } = await startMeter();
  await sample(states);
  expect(meter.stop()).toMatchObject(report);
  expect(meter.stop()).toBeNull();
});

test('a second start forgets the first, and sampling ends after ten minutes', async () => {
  const { meter, clock, sample } = await startMeter();
  await sample('--+');
  meter.start('192.168.1.201');
  await clock.advance(12 * MINUTE_MS);
  // 600,000 / 400 = 1500 samples, the one at exactly ten minutes included. The duration still runs
  // until stop.
  expect(meter.stop()).toMatchObject({ durationMs: 12 * MINUTE_MS, samples: 1500, upPercent: 100 });
});
