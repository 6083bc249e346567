/*
 * Checks that the credentials message and the order link follow the portal address in the page's
 * meta tag, first without the tag and then with it.
 */
import { expect, onTestFinished, test } from 'vitest';
import { portalCredentialsMessage } from './portal-texts';
import { enlaceDeOrdenEnElPortal } from './public/portal-address';

/**
 * A function, so that both texts are built again after the tag is added halfway through.
 */
const texts = () => ({
  message: portalCredentialsMessage({ nombre: 'Leo', gimnasio: 'Ánimo', correo: null, contrasena: 'abc' }),
  link: enlaceDeOrdenEnElPortal('o1'),
});

test('messages to providers name the portal only where the installation has one', () => {
  expect(texts().message.split('\n')).toHaveLength(3);
  expect(texts().link).toBeNull();

  const setting = document.createElement('meta');
  setting.name = 'nubo-provider-portal';
  setting.content = 'https://portal.example/';
  document.head.append(setting);
  onTestFinished(() => setting.remove());
  expect(texts().message).toContain('\nEntra en https://portal.example/\n');
  expect(texts().link).toBe('https://portal.example/ordenes/o1');
});
