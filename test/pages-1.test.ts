/*
 * Runs the tests behind testPages for the number 1.
 */
import { testPages } from './every-page.ts';

testPages(1);
