// The process in which one area is measured. It sends the figures to its parent.
import { importSource } from '../../import-source.mjs';

// On a timeout, exits normally, which also ends the desks that the area started.
process.once('SIGTERM', () => process.exit(1));

const area = /** @type {{ measure(): Promise<object[]> }} */ (await importSource(process.argv[2] ?? ''));
const figures = await area.measure();
// An area may have left a timer or a connection open.
process.send?.(figures, () => process.exit(0));
