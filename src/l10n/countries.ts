/** A country as it is offered for choice, with its name in the reader's language. */
export interface NamedCountry {
  /** "ID" */
  code: string;
  /**
   * Made from the code by flagOf, letter by letter: "I" is 0x49, and 0x49 + 0x1f1a5 = 0x1f1ee, the
   * regional indicator for I. The sum lands right only for capitals A to Z.
   */
  flag: string;
  /**
   * Without the plus sign. A number doesn't point to one country: 1 stands for US, CA and UM, and
   * 7 for RU and KZ. XK has four.
   */
  callingCodes: number[];
  /**
   * Falls back to the English name, then to the bare code, so it is never missing.
   */
  localizedName: string;
  /**
   * In the order of the row; empty where the row names none, as in "AQ 672".
   */
  languages: string[];
  /**
   * One of three words from regionOf. Whatever isn't ID, HK or TH gets "arabic", so US and DE do
   * too.
   */
  region: string;
}

/** Code, calling codes and languages. Home first, then its neighbours in use, then the rest of the world. */
const table = `
ID 62 id, SA 966 ar, AE 971 ar, OM 968 ar, BH 973 ar, QA 974 ar, KW 965 ar, DZ 213 ar, KM 269 ar+fr, DJ 253 fr+ar, EG 20 ar,
IQ 964 ar+ku, JO 962 ar, LB 961 ar+fr, LY 218 ar, MR 222 ar, MA 212 ar, PS 970 ar, SO 252 so+ar, SD 249 ar+en, TN 216 ar,
YE 967 ar, SY 963 ar, US 1 en, TR 90 tr, IN 91 hi+en, LC 1758 en, LT 370 lt, AG 1268 en, AI 1264 en, FJ 679 en+fj+hi+ur,
GA 241 fr, KY 1345 en, CZ 420 cs, GR 30 el, NI 505 es, SI 386 sl, GH 233 en, KE 254 en+sw, SH 290 en, TV 688 en, NF 672 en,
PH 63 en+tl, TJ 992 tg+ru, GE 995 ka, BI 257 fr+rn, FO 298 fo, MD 373 ro, RW 250 rw+en+fr, SV 503 es, SZ 268 en+ss, TW 886 zh,
BA 387 bs+hr+sr, BN 673 ms, BW 267 en+tn, TZ 255 sw+en, CR 506 es, DM 1767 en, MN 976 mn, GF 594 fr, UZ 998 uz+ru,
AW 297 nl+pa, BB 1246 en, BZ 501 en+es, MX 52 es, AD 376 ca, MM 95 my, TO 676 en+to, CU 53 es, GQ 240 es+fr, MS 1664 en,
SG 65 en+ms+ta+zh, BG 359 bg, FI 358 fi+sv, GL 299 kl, FR 33 fr, GU 1671 en+ch+es, GW 245 pt, KR 82 ko, UY 598 es,
AF 93 ps+fa+uz+tk, JP 81 ja, WS 685 sm+en, BM 1441 en, MG 261 fr+mg, NP 977 ne, HT 509 fr+ht, KN 1869 en, VE 58 es, VN 84 vi,
ST 239 pt, BY 375 be+ru, IT 39 it, SL 232 en, MH 692 en+mh, VU 678 bi+en+fr, AR 54 es+gn, CW 5999 nl+pa+en, FM 691 en,
NA 264 en+af, AX 358 sv, GB 44 en, GS 500 en, SM 378 it, AL 355 sq, ES 34 es+eu+ca+gl+oc, NE 227 fr, CV 238 pt, PW 680 en,
VA 379 it+la, SE 46 sv, CY 357 el+tr+hy, ET 251 am, PM 508 fr, SR 597 nl, ZA 27 af+en+nr+st+ss+tn+ts+ve+xh+zu, ZM 260 en,
AU 61 en, JE 44 en+fr, MC 377 fr, BR 55 pt, CG 242 fr+ln, GM 220 en, HR 385 hr, MF 590 en+fr+nl, SC 248 fr+en, TK 690 en,
AQ 672, BV 47 no+nb+nn, CX 61 en, CC 61 en, SJ 4779 no, EH 212 es, AT 43 de, CF 236 fr+sg, TF 262 fr, MK 389 mk, RU 7 ru,
VI 1340 en, BJ 229 fr, GG 44 en+fr, GN 224 fr+ff, ZW 263 en+sn+nd, KI 686 en, MU 230 en, NU 683 en, ME 382 sr+bs+sq+hr,
TT 1868 en, UG 256 en+sw, AZ 994 az, FK 500 en, BL 590 fr, NR 674 en+na, TG 228 fr, EC 593 es, MO 853 zh+pt, MW 265 en+ny,
MY 60 ms, CA 1 en+fr, ER 291 ti+ar+en, IR 98 fa, BD 880 bn, HN 504 es, IO 246 en, MQ 596 fr, NG 234 en, GI 350 en,
IL 972 he+ar, LV 371 lv, TH 66 th, KP 850 ko, LA 856 lo, LU 352 fr+de+lb, PF 689 fr, SB 677 en, UM 1 en, AM 374 hy+ru,
AO 244 pt, GY 592 en, IE 353 ga+en, CD 243 fr+ln+kg+sw+lu, CL 56 es, GD 1473 en, NC 687 fr, AS 1684 en+sm, CI 225 fr,
NZ 64 en+mi, RO 40 ro, RS 381 sr, CO 57 es, PN 64 en, SN 221 fr, SS 211 en, YT 262 fr, IM 44 en+gv, PE 51 es, MZ 258 pt,
NL 31 nl, SK 421 sk, XK 377+381+383+386 sq+sr, GP 590 fr, MV 960 dv, IS 354 is, LI 423 de, LK 94 si+ta, PK 92 en+ur,
TD 235 fr+ar, DO 1809+1829+1849 es, HM 61 en, HU 36 hu, EE 372 et, GT 502 es, SX 1721 nl+en, CH 41 de+fr+it, PT 351 pt,
PR 1787+1939 es+en, PY 595 es+gn, BE 32 nl+fr+de, KH 855 km, ML 223 fr, MT 356 mt+en, PL 48 pl, DE 49 de, JM 1876 en,
PG 675 en, VC 1784 en, BO 591 es+ay+qu, BQ 5997 nl, LR 231 en, MP 1670 en+ch, DK 45 da, KZ 7 kk+ru, TC 1649 en, UA 380 uk,
BF 226 fr+ff, BS 1242 en, BT 975 dz, CK 682 en, TM 993 tk+ru, VG 1284 en, CM 237 en+fr, RE 262 fr, TL 670 pt, PA 507 es,
WF 681 fr, HK 852 zh+en, KG 996 ky+ru, LS 266 en+st`;

/** The group of countries that share rooms, gifts and rankings. */
export const regionOf = (country: string): string =>
  country === 'ID' || country === 'HK' ? 'indonesian' : country === 'TH' ? 'thai' : 'arabic';

/** Two letters of the alphabet that the system draws as a flag. */
export const flagOf = (code: string) => String.fromCodePoint(...Array.from(code, (letter) => letter.charCodeAt(0) + 0x1f1a5));

/** Reads rows such as "XK 377+381 sq+sr", parted by commas. */
export function readCountries(rows: string, language: string): NamedCountry[] {
  // Built once for all rows, since making one is costly beside a lookup. "en" steps in where the
  // runtime has no names for the language; a malformed language tag throws here, before a row is
  // read.
  const names = new Intl.DisplayNames([language, 'en'], { type: 'region' });
  // The result keeps the order of the rows, which the table relies on to put home first. A comma
  // at the very end would add a row with an empty code, on which names.of throws.
  return rows.split(',').map((row) => {
    // Trimming takes off the space or line break after a comma. Fields are parted by exactly one
    // space: a second one would push the calling codes into the place of the languages.
    const [code = '', calling = '', languages = ''] = row.trim().split(' ');
    return {
      code,
      flag: flagOf(code),
      callingCodes: calling.split('+').map(Number),
      localizedName: names.of(code) ?? code,
      languages: languages ? languages.split('+') : [],
      region: regionOf(code),
    };
  });
}

/**
 * Reads the whole table anew at each call and returns fresh objects, so a caller may sort or
 * change its list without touching another's, but should keep it rather than ask again for each
 * drawing.
 */
export const allCountries = (language: string): NamedCountry[] => readCountries(table, language);

/** A country in the reader's language: "Indonesia" for "ID" */
export const countryName = (country: string, language: string): string =>
  new Intl.DisplayNames([language, 'en'], { type: 'region' }).of(country) ?? country;
