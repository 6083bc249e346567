/** Entry of the thread that turns one downloaded logo into printer dots. */
import { parentPort, workerData } from 'node:worker_threads';
import { decodeImage, toMonochromeBitmap } from './logo-image';

parentPort?.postMessage(toMonochromeBitmap(decodeImage(workerData as Uint8Array)));
