/*
 * Makes up a person with a town and a phone and, if registered, a business and a GSTIN. Names and
 * towns are drawn from fixed lists through the Random passed in. Nothing is checked for repeats,
 * so a caller that needs distinct names must see to it. The town is drawn before the GSTIN, which
 * starts with its state code, and so tax number and address agree.
 */
import { gstinCheckCharacter } from '@zarvo/values/gstin';
import type { Random } from './random';

const GIVEN_NAMES = [
  'Ramesh',
  'Suresh',
  'Venkatesh',
  'Srinivasa Rao',
  'Nageswara Rao',
  'Lakshmi',
  'Padmavathi',
  'Anjali',
  'Krishna Murthy',
  'Ravi Kumar',
  'Satyanarayana',
  'Subba Rao',
  'Rama Krishna',
  'Sambasiva Rao',
  'Koteswara Rao',
  'Anil Kumar',
  'Sunitha',
  'Prasad',
  'Mahesh Babu',
  'Hanumantha Rao',
  'Veera Reddy',
  'Chandra Sekhar',
  'Gopal',
  'Mallikarjuna',
  'Naveen',
  'Rajeswari',
  'Siva Prasad',
  'Basha',
  'Abdul Rahim',
  'Mohan Rao',
  'Bhaskar',
  'Sridevi',
  'Narasimha Rao',
  'Vijaya Lakshmi',
  'Ramana',
  'Kiran Kumar',
  'Sekhar',
  'Yesu Ratnam',
  'Seetha Ramaiah',
  'Tirupathi',
] as const;

const FAMILY_NAMES = [
  'Kommineni',
  'Chintala',
  'Gorantla',
  'Yalamanchili',
  'Bollineni',
  'Nallamothu',
  'Shaik',
  'Pasupuleti',
  'Tummala',
  'Vemuri',
  'Kolli',
  'Mandava',
  'Ponnam',
  'Regula',
  'Dasari',
  'Kota',
  'Battula',
  'Syed',
  'Marri',
  'Gadde',
  'Jampani',
  'Kanneganti',
  'Talluri',
  'Uppala',
  'Bandaru',
  'Cherukuri',
  'Gunda',
  'Immadi',
  'Katta',
  'Lingam',
] as const;

const SHOP_NAMES = [
  'Sri Lakshmi',
  'Sri Venkateswara',
  'Annapurna',
  'Bhavani',
  'Godavari',
  'Kisan',
  'Raitu Mitra',
  'Sai Ram',
  'Durga',
  'Vinayaka',
  'Haritha',
  'Jaya',
  'Padma',
  'Surya',
  'Tirumala',
  'Balaji',
  'New Krishna',
  'Kalpataru',
] as const;

const TRADES = [
  'Agro Agencies',
  'Fertilizers',
  'Traders',
  'Seeds & Pesticides',
  'Agri Centre',
  'Enterprises',
] as const;

interface Town {
  place: string;
  mandal: string;
  district: string;
  state: string;
  state_code: string;
  pincode: string;
}

/** Two states, so that some bills carry integrated tax. */
const TOWNS: readonly Town[] = (
  [
    ['Guntur', 'Guntur', 'Guntur', '522002'],
    ['Tenali', 'Tenali', 'Guntur', '522201'],
    ['Mangalagiri', 'Mangalagiri', 'Guntur', '522503'],
    ['Narasaraopet', 'Narasaraopet', 'Palnadu', '522601'],
    ['Sattenapalle', 'Sattenapalle', 'Palnadu', '522403'],
    ['Piduguralla', 'Piduguralla', 'Palnadu', '522413'],
    ['Chilakaluripet', 'Chilakaluripet', 'Palnadu', '522616'],
    ['Bapatla', 'Bapatla', 'Bapatla', '522101'],
    ['Repalle', 'Repalle', 'Bapatla', '522265'],
    ['Ongole', 'Ongole', 'Prakasam', '523001'],
    ['Vuyyuru', 'Vuyyuru', 'Krishna', '521165'],
    ['Gudivada', 'Gudivada', 'Krishna', '521301'],
    ['Khammam', 'Khammam Urban', 'Khammam', '507001'],
    ['Madhira', 'Madhira', 'Khammam', '507203'],
    ['Kodad', 'Kodad', 'Suryapet', '508206'],
  ] as const
).map(([place, mandal, district, pincode]) => {
  // The first two digits of the pincode tell the state: 507001 gives Telangana with the code 36,
  // and 522002 gives Andhra Pradesh with 37.
  const telangana = pincode.startsWith('50');
  return {
    place,
    mandal,
    district,
    pincode,
    state: telangana ? 'Telangana' : 'Andhra Pradesh',
    state_code: telangana ? '36' : '37',
  };
});

export interface Person {
  name: string;
  business: string;
  town: Town;
  phone: string;
  gstin: string;
}

/**
 * The flag decides on business and GSTIN together, so an unregistered person has neither and is
 * listed under the personal name.
 */
export function makePerson(random: Random, registered: boolean): Person {
  const town = random.pick(TOWNS);
  const name = `${random.pick(FAMILY_NAMES)} ${random.pick(GIVEN_NAMES)}`;
  return {
    name,
    business: registered ? `${random.pick(SHOP_NAMES)} ${random.pick(TRADES)}` : '',
    town,
    phone: `9${random.between(100_000_000, 999_999_999)}`,
    gstin: registered ? makeGstin(random, town.state_code) : '',
  };
}

/**
 * Builds the 15 characters of a GSTIN: two digits of the state code, a PAN of five letters, four
 * digits and a letter, then 1Z and the check character. With 37 and ABCDE1234F the start is
 * 37ABCDE1234F1Z, and the last character is worked out from these 14. makeParties cuts the PAN out
 * by position, as characters 3 to 12, so the layout must stay.
 */
function makeGstin(random: Random, stateCode: string): string {
  const letters = Array.from({ length: 5 }, () => random.pick([...'ABCDEFGHKLMNPRSTV'])).join('');
  const pan = `${letters}${random.between(1000, 9999)}${random.pick([...'ABCDEFGHKLMN'])}`;
  const start = `${stateCode}${pan}1Z`;
  return start + gstinCheckCharacter(start);
}
