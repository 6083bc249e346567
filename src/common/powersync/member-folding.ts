/** A new member and the person behind it are one request: the person's own change travels inside the member's. */
import type { UploadOp } from './upload-contract';

function isPictureOnly({ opData = {} }: UploadOp): boolean {
  const { profile_picture_url: picture, updated_at: _, is_synced: __, ...others } = opData;
  return typeof picture === 'string' && picture !== '' && Object.keys(others).length === 0;
}

function isFoldedUsersOp(user: UploadOp, member: UploadOp): boolean {
  const isFoldable = user.op === 'PUT' || (user.op === 'PATCH' && isPictureOnly(user));
  return (
    user.table === 'USERS' &&
    isFoldable &&
    member.table === 'members' &&
    member.op === 'PUT' &&
    member.opData?.user_id === user.id
  );
}

/** The member's insert that carries this change of a person, wherever it stands in the transaction. */
export const foldedMemberInsertOf = (user: UploadOp, ops: readonly UploadOp[]) =>
  ops.find((member) => isFoldedUsersOp(user, member));

/** The change of a person that this member's insert carries. */
export const foldedUsersOpOf = (member: UploadOp, ops: readonly UploadOp[]) =>
  ops.find((user) => isFoldedUsersOp(user, member));
