/** The rows of the variants sheet while it is open, with the price and cost that are typed once for all. */
import { useState } from 'react';
import { leerPrecioEscrito } from '../../public/product-tax';
import { type FilaDeLaHoja, filaNueva, type ValoresDeLaHoja } from './sheet-values';

const isBlank = (text: string) => text.trim() === '';
const follows = (text: string, shared: string) =>
  isBlank(text) || leerPrecioEscrito(text) === leerPrecioEscrito(shared);

export interface FilasDeLaHoja {
  rows: readonly FilaDeLaHoja[];
  price: string;
  cost: string;
  skuBase: string;
  /** Against what is stored. */
  isChanged: boolean;
  setSkuBase: (text: string) => void;
  /** Rows with a price of their own keep it. */
  setPrice: (text: string, isEditable: (row: FilaDeLaHoja) => boolean) => void;
  /** Replaces the cost of every row that offers one. */
  setCost: (text: string, isOffered: (row: FilaDeLaHoja) => boolean) => void;
  change: (clave: string, patch: Partial<FilaDeLaHoja>) => void;
  add: () => void;
  remove: (clave: string) => void;
  /** Swaps a row with its neighbour. */
  move: (place: number, by: 1 | -1) => void;
}

export function useSheetRows(initial: ValoresDeLaHoja): FilasDeLaHoja {
  const [rows, setRows] = useState<readonly FilaDeLaHoja[]>(initial.variantes);
  const [removed, setRemoved] = useState<ReadonlySet<string>>(new Set());
  const [price, setSharedPrice] = useState(initial.price);
  const [cost, setSharedCost] = useState('');
  /** The rows' own costs, while there is a shared one: whoever takes that back has them again. */
  const [ownCosts, setOwnCosts] = useState<ReadonlyMap<string, string>>(new Map());
  const [skuBase, setSkuBase] = useState(initial.skuBase);
  /** Rows that take the shared price. Kept, as a price that is being typed passes through those of other rows. */
  const [following, setFollowing] = useState<ReadonlySet<string>>(
    () => new Set(initial.variantes.flatMap((row) => (follows(row.price, initial.price) ? row.clave : []))),
  );
  const setFollows = (clave: string, does: boolean) =>
    setFollowing((before) => new Set(does ? [...before, clave] : [...before].filter((other) => other !== clave)));

  const stored = initial.variantes.filter(({ clave }) => !removed.has(clave));
  return {
    rows,
    price,
    cost,
    skuBase,
    isChanged: JSON.stringify(rows) !== JSON.stringify(stored),
    setSkuBase,
    setPrice(text, isEditable) {
      setSharedPrice(text);
      const taking = rows.filter((row) => isEditable(row) && (following.has(row.clave) || isBlank(row.price)));
      setRows(rows.map((row) => (taking.includes(row) ? { ...row, price: text } : row)));
      setFollowing(new Set([...following, ...taking.map(({ clave }) => clave)]));
    },
    setCost(text, isOffered) {
      setSharedCost(text);
      if (cost === '') setOwnCosts(new Map(rows.map((row) => [row.clave, row.cost])));
      const costOf = (row: FilaDeLaHoja) => (text === '' ? ownCosts.get(row.clave) : undefined) ?? text;
      setRows(rows.map((row) => (isOffered(row) ? { ...row, cost: costOf(row) } : row)));
    },
    change(clave, patch) {
      setRows((before) => before.map((row) => (row.clave === clave ? { ...row, ...patch } : row)));
      if (patch.price !== undefined) setFollows(clave, follows(patch.price, price));
    },
    add() {
      const row = filaNueva(price);
      setRows((before) => [...before, row]);
      setFollows(row.clave, true);
    },
    remove(clave) {
      setRows((before) => before.filter((row) => row.clave !== clave));
      setRemoved((before) => new Set([...before, clave]));
    },
    move: (place, by) =>
      setRows((before) => {
        const [moved, other] = [before[place], before[place + by]];
        return moved && other ? before.with(place, other).with(place + by, moved) : before;
      }),
  };
}
