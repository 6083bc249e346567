/** The services that run behind the window: started in order, each under its own guard, and stopped in reverse need. */

export interface BackgroundService {
  /** As the log names it: "Error starting <name>:". */
  name: string;
  start(): Promise<unknown> | void;
  stop(): Promise<unknown> | void;
}

/** One that fails is logged and the others still start. None starts after `stopping`: nothing would stop it again. */
export async function startServices(services: readonly BackgroundService[], stopping: AbortSignal): Promise<void> {
  for (const service of services) {
    if (stopping.aborted) return;
    try {
      await service.start();
    } catch (error) {
      console.error(`[Main] Error starting ${service.name}:`, error);
    }
  }
}

export async function stopServices(services: readonly BackgroundService[]): Promise<void> {
  for (const service of services) {
    try {
      await service.stop();
    } catch (error) {
      console.error(`[Main] Error stopping ${service.name}:`, error);
    }
  }
}
