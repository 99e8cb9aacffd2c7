/*
 * Runs the tests behind testPages for the number 2.
 */
import { testPages } from './every-page.ts';

testPages(2);
