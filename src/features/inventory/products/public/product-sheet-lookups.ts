export { useSheetLookups } from '../sheet/use-sheet-lookups';
