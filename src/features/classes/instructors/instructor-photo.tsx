/** An instructor's photo, or the initials. */
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import { personInitials } from '@/common/people/person-name';
import { Avatar } from '@/common/ui/display/avatar';
import type { Instructor } from '@/features/classes/templates/public/instructors';

/**
 * The initials are worked out even when there is a photo, so Avatar receives both. The caller sets
 * the size through className, as the detail page does with size-20.
 */
export const InstructorPhoto = ({ instructor, className }: { instructor: Instructor; className?: string }) => {
  const { firstName, lastName, photo } = instructor;
  const initials = personInitials({ name: firstName, lastName });
  return <Avatar initials={initials} src={usePresignedImageUrl(photo)} className={className} />;
};
