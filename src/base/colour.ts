/** A colour that the server sends, if it is one: "#2f6fd0" or "red". */
export const colourOf = (colour?: string | null): string | null => (/^(#[\da-f]{3,8}|[a-z]+)$/i.test(colour ?? '') ? colour! : null);
