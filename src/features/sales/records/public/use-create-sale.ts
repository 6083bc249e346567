/*
 * Lets a screen record a sale through the shared local-write hook.
 */
import { useLocalWrite } from '@/common/replica/use-local-write';
import { salesLocalWriter } from './sales-local-writer';

export const useCreateSale = () => useLocalWrite({ write: salesLocalWriter.create });
