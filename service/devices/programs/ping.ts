/** As on Windows, "unreachable" from this computer itself also ends with exit code 0. */
import type { Program } from '../simulated-network';

export default {
  matches: ({ file }) => file === 'ping.exe' || file === 'ping',
  run({ args }, network) {
    const address = args.at(-1)!;
    const reply = network.ping(address)
      ? `Respuesta desde ${address}: bytes=32 tiempo<1m TTL=64`
      : 'Host de destino inaccesible.';
    return { stdout: `Haciendo ping a ${address} con 32 bytes de datos:\r\n${reply}\r\n` };
  },
} satisfies Program;
