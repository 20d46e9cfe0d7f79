import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

/** A short name for a long text, such as an address. It protects nothing. */
export const md5Hex = (text: string): string => bytesToHex(md5(utf8ToBytes(text)));
