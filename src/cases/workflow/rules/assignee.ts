/** Who gets a case: M the user, G a group, U any user. Without an id nobody is chosen yet. */
export interface Chosen { readonly kind: 'M' | 'G' | 'U'; readonly id?: number | null; readonly name?: string }
