/*
 * Sets or clears `restarting` on the router of the gym's adapter, which then withholds or gives
 * the lease and the gateway.
 */
import { GYM_ADAPTER } from '../../devices/adapters';
import type { Verb } from '../verb';

export default {
  usage: '<off | on>',
  description: "Restarts the gym's router: until it is on again, it gives this computer no address.",
  run({ network }, [change = '']) {
    if (change !== 'off' && change !== 'on') throw new Error(`Say which change: ${this.usage}.`);
    const router = network.adapter(GYM_ADAPTER)!.router!;
    // The spread keeps the router's address, lease and neighbours beside the new flag.
    network.changeAdapter(GYM_ADAPTER, { router: { ...router, restarting: change === 'off' } });
    return `The router is ${change}.`;
  },
} satisfies Verb;
