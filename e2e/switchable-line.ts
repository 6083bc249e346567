/** A connection of one desk to the backend that a test can cut, while other desks stay connected. */
import { connect, createServer, type AddressInfo, type Socket } from 'node:net';
import { onTestFinished } from 'vitest';
import type { RunningService } from '../service/start';

export async function openLine({ address, apiAddress }: RunningService) {
  const open = new Set<Socket>();
  let isUp = true;
  const server = createServer((desk) => {
    if (!isUp) return void desk.destroy();
    const backend = connect(Number(new URL(address).port), '127.0.0.1');
    for (const [end, other] of [
      [desk, backend],
      [backend, desk],
    ] as const) {
      open.add(end);
      end.pipe(other);
      end.on('error', () => other.destroy());
      end.on('close', () => {
        open.delete(end);
        other.destroy();
      });
    }
  });
  await new Promise<void>((resolve) => void server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    for (const socket of open) socket.destroy();
    server.close();
  });
  const own = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    /** For the desk that connects over this line. */
    env: { VITE_POWERSYNC_URL: own, VITE_API_URL: apiAddress.replace(address, own) },
    cut() {
      isUp = false;
      for (const socket of open) socket.destroy();
    },
    restore: () => void (isUp = true),
  };
}
