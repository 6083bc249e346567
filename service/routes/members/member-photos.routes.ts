/** Members' photos. */
import { randomUUID } from 'node:crypto';
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { Refusal } from '../../core/errors';
import { requireOnly } from '../../core/fields';
import { requireOwn } from '../../core/resources';
import { route } from '../../core/routes';

/**
 * Keys are made with this prefix on upload and must carry it when a photo is set.
 */
const PHOTO_PREFIX = 'members/photos/';
/**
 * 5242880 bytes; a photo of exactly this size is still accepted.
 */
const MAX_PHOTO_BYTES = 5 * 1024 * 1024;

/**
 * A photo takes two requests: the first hands out an upload address and a key, the second stores
 * that key once the file is up.
 */
export default [
  route(
    'POST /members/photo-upload-url',
    ['members:update', 'members:create'],
    ({ body, storageAddress, objects, session }) => {
      requireOnly(body, 'contentLength');
      const { contentLength } = body;
      if (typeof contentLength !== 'number' || contentLength <= 0 || contentLength > MAX_PHOTO_BYTES)
        throw new Refusal(400, [`contentLength must be between 1 and ${MAX_PHOTO_BYTES}`]);
      const key = `${PHOTO_PREFIX}${randomUUID()}.jpg`;
      return { uploadUrl: storageAddress + objects.pathFor('PUT', session.gymId, key), key };
    },
  ),
  route('PUT /members/:id/photo', 'members:update', (call) => {
    requireOnly(call.body, 'key');
    const { key } = call.body;
    // Null is let through on purpose, as it removes the photo.
    if (key !== null && !(typeof key === 'string' && key.startsWith(PHOTO_PREFIX)))
      throw new Refusal(400, ['key must be a photo key or null']);
    const member = requireOwn(call, members, call.params.id!);
    // The picture belongs to the person, so it is written to the user behind the member.
    call.store.update(users, String(member.user_id), { profile_picture_url: key });
    return { profilePictureUrl: key };
  }),
];
