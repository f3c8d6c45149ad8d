// The categories of customers and articles, which the discount matrix puts together.

/** A rule of a category. An object is in the category if it fulfils one rule of each type that the category has. */
export interface CategoryRule {
  readonly category: string;
  /** The code of a class, "SOG" for customers or "LIS" for price lists. */
  readonly type: string;
  readonly value: string;
}

/** The categories of an object, given its classes with their values, as in "LINE=7". A customer is also given by its code. */
export function categoriesOf(rules: readonly CategoryRule[], classes: ReadonlySet<string>, customer = ''): Set<string> {
  const fulfilled = rules.filter(({ type, value }) => classes.has(`${type}=${value}`) || type === 'SOG' && customer && value.endsWith(customer));
  const key = ({ category, type }: CategoryRule): string => JSON.stringify([category, type]);
  const met = new Set(fulfilled.map(key));
  const categories = new Set(fulfilled.map(({ category }) => category));
  for (const rule of rules) if (!met.has(key(rule))) categories.delete(rule.category);
  return categories;
}
