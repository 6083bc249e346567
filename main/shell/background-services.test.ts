/*
 * Checks that one service's failure or a quit in the middle of the start affects the others as
 * intended. Spied services go through the start and stop loops, and their recorded calls are the
 * evidence.
 */
import { expect, test, vi } from 'vitest';
import { startServices, stopServices } from './background-services';

const service = (start = () => {}, stop = () => {}) => ({ name: 'service', start: vi.fn(start), stop: vi.fn(stop) });
const fail = () => {
  throw new Error('broken');
};

test('a service that fails keeps no other from starting or stopping', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const next = service();
  const services = [service(fail, fail), next];
  await startServices(services, new AbortController().signal);
  await stopServices(services);
  // One call without arguments each: `[[]]` is a call list holding one empty argument list.
  expect([next.start.mock.calls, next.stop.mock.calls]).toEqual([[[]], [[]]]);
});

test('quitting during one start leaves the later services unstarted', async () => {
  const stopping = new AbortController();
  const next = service();
  await startServices([service(() => stopping.abort()), next], stopping.signal);
  expect(next.start).not.toHaveBeenCalled();
});
