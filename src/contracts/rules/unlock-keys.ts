// The back office unlocks an operation with a code from a grid. The key of a cell is a letter for its row and a digit for its column.
const letters = 'ABCDEFGHILMNOPQRSTUVZ';

export const ROWS = letters.length;
export const COLUMNS = 10;

export const unlockKey = (row: number, column: number): string => `${letters[row]}${column}`;
