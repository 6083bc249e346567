import { afterEach, expect, test } from 'vitest';
import { startService, type RunningService } from '../start';
import { openDesk } from '../testing/desk-client';
import { signIn } from '../testing/rest-client';

let service: RunningService;
afterEach(() => service.close());

test('smoke', async () => {
  service = await startService();
  const caja = await signIn(service, 'caja@animo.mx');
  await using desk = await openDesk(service.address, () => caja.token);
  await desk.db.waitForFirstSync();
  expect(await desk.rows('SELECT name FROM GYMS')).toEqual([{ name: 'Gimnasio Ánimo' }]);
});
