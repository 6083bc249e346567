/** A test context whose computer is on a simulated network. The terminals' clocks follow the test clock. */
import { onTestFinished } from 'vitest';
import { createTestContext } from '@main/services/access/testing/test-context';
import { startSimulatedNetwork, type NetworkOptions } from '../devices/simulated-network';

type ContextOptions = NonNullable<Parameters<typeof createTestContext>[0]>;

export async function createNetworkContext({
  os,
  adapters,
  ...given
}: ContextOptions & Omit<NetworkOptions, 'now'> = {}) {
  const network = await startSimulatedNetwork({ os, adapters, now: (): number => test.clock.now() });
  onTestFinished(() => network.close());
  const test = createTestContext({ host: network.host, ...given });
  return { ...test, network };
}
