/** Download URLs of stored files. */
import { Refusal } from '../../core/errors';
import { requireOnly } from '../../core/fields';
import { route } from '../../core/routes';

export default [
  route('POST /storage/presigned-download-url', 'any-staff', ({ body, storageAddress, objects, session }) => {
    requireOnly(body, 'r2Key');
    const { r2Key } = body;
    if (typeof r2Key !== 'string' || r2Key === '') throw new Refusal(400, ['r2Key should not be empty']);
    // The path is built for GET and with the gym of the session, so the body chooses the key but
    // never the gym.
    return { url: storageAddress + objects.pathFor('GET', session.gymId, r2Key) };
  }),
];
