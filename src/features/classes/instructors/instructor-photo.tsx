/** An instructor's photo, or the initials. */
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import { Avatar } from '@/common/ui/display/avatar';
import type { Instructor } from '@/features/classes/templates/public/instructors';

export const InstructorPhoto = ({ instructor, className }: { instructor: Instructor; className?: string }) => {
  const { firstName, lastName, photo } = instructor;
  const initials = `${firstName?.charAt(0) ?? ''}${lastName?.charAt(0) ?? ''}`.toUpperCase();
  return <Avatar initials={initials} src={usePresignedImageUrl(photo)} className={className} />;
};
