/** The HTTP listener to which the terminals post their events. */
import type { EventServerStatus } from '@main/bridge/types/door.types';

export interface EventServer {
  /** Rejects when the port can't be bound; it then keeps trying by itself until `stop`. */
  start(port?: number): Promise<void>;
  stop(): Promise<void>;
  getStatus(): EventServerStatus;
}
