import type { ProvisionOutcome, ProvisionResult } from '@main/bridge/types/terminal-network.types';

const KEEPS_ITS_ADDRESS: readonly ProvisionOutcome[] = ['already-static', 'converted-to-static', 'leased-and-fixed'];

/** Every other outcome also arrives in a successful answer, with its reason as the message. */
export const isProvisioned = ({ outcome }: ProvisionResult): boolean => KEEPS_ITS_ADDRESS.includes(outcome);
