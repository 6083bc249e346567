/** The window's one cache of what it has read. */
import { createQueryClient } from '@/common/create-query-client';

export const queryClient = createQueryClient();
