/** The digest of a text (in UTF-8) or of bytes, in lower-case hex. */
export { md5 } from 'js-md5';
